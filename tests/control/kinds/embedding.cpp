/*
 * Supplies the sample records for an embedded control and a web browser. The values of the control
 * are wrapped in bins, which are built for the protocol of the record that takes them.
 */
#include "tests/control/kinds.h"

#include "embedding/value_bin.h"

using namespace client;

static C_FeAXValueBin Number(const Writer& record, double number)
{
    C_FeAXValueBin bin(record.GetProtocol());
    bin.SetNumber(number);
    return bin;
}

std::span<const S_KindRecord> GetEmbeddingKinds()
{
    static constexpr S_KindRecord kKinds[] = {
        {COM_CreateAX_Control, 0,
         [](Writer& record) {
             // The events go into the record as one nested buffer, so they are collected in a
             // second Writer with the same protocol.
             Writer events(record.GetProtocol());
             events.Int32({1, 7}).Narrow("Turned");
             record.Int32({1}).Narrow("{0}").Int32({2, 3}).Value(Number(record, 5));
             record.Int32({-1}).Narrow("Limit").Value(Number(record, 9)).Narrow("Sample.Gauge").Narrow("");
             record.Narrow("", 252).Buffer(events, 256);
             // The two empty texts at the end exist only above 550; a record for 550 itself ends
             // with the buffer of events.
             if (record.GetProtocol() > 550)
                 record.Wide(u"").Narrow("");
         }},
        {COM_CreateWebBrowser, 0,
         [](Writer& record) {
             record.Text("<p>Hello").Int16({0}, 801).Narrow("", 801).Narrow("", 801).Int32({0}, 1011);
         }},
    };
    return kKinds;
}
