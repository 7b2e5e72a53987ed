// Random mails, XML texts and clipboard data: what other programs get of them, or the client reads of them, is compared
// with an earlier run.
#include "tests/chance.h"
#include "tests/outcomes.h"

#include "services/data_conversions.h"
#include "services/data_formats.h"
#include "services/mail/encoding.h"
#include "services/mail/message.h"
#include "services/xml_parser.h"

#include "base/records/buffer.h"
#include "platform/system/text.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace client {
namespace {

// Strings together words that chance picks from a list divided by bars. The number of words is
// drawn first, and a count of zero gives an empty text. Two bars in a row, or one at the end, put
// an empty piece in the list.
std::string Compose(Chance& chance, std::string_view pieces, int most)
{
    std::string text;
    for (int count = chance.UpTo(most); count > 0; --count)
        text += chance.Word(pieces);
    return text;
}
C_StringU ToWide(const std::string& utf8)
{
    return C_StringU(WideFromUtf8(utf8));
}

// --- Mails ----------------------------------------------------------------------------------------------------------

std::string MakeLetter(Chance& chance)
{
    // The pieces are what makes writing a mail hard: equals signs, something that resembles an
    // encoded word, lone \r and \n beside \r\n, a dot that can end up alone on its line, trailing
    // blanks, letters outside ASCII and a word too long to share a line with much else.
    std::string text = Compose(chance,
                               "word |Gr\u00FC\u00DFe |=|=?a?= |\n|\r\n|\r|.|\t| \n|\"|<b>|a,b;c |\u20AC|"
                               "WordOfManyLettersThatFillsMostOfALineOfAMail",
                               40);
    // One letter in six ends with about a thousand characters in a row, without a blank at which a
    // line could be broken.
    return chance.OneIn(6) ? text + std::string(static_cast<size_t>(chance.Between(970, 1010)), 'x') : text;
}

// Builds one mail from random parts and returns what became of the recipients and attachments,
// followed by the text of the mail without the parts that change from run to run. Each draw from
// chance moves the ones after it, so adding, removing or reordering draws changes the expected
// outcomes.
std::string WriteMail(Chance& chance, const std::string& folder)
{
    constexpr std::string_view kAddresses = "anna@example.org|Anna <a@example.org>|\"B, Bert\" <b@example.org>|"
                                            "cc: c@example.org|BCC:Carl <d@example.org>|to:e@example.org|"
                                            "M\u00FCller <m@example.org>|<f@example.org>| g@example.org |a\nb@c||<";
    const auto address = [&] { return ToWide(chance.Word(kAddresses)).ToStringA(); };
    std::string story;
    CSMTPMessage mail;
    mail.sender = ParseMailAddress(address());
    C_StringListA entries;
    // Mostly a handful of entries, but one mail in five may have up to 60, which makes for a long
    // recipient list. The same address can be drawn several times.
    for (int count = chance.Between(1, chance.OneIn(5) ? 60 : 5); count > 0; --count)
        entries.Add(address());
    mail.recipients = ParseRecipients(entries);
    // The kind is told as the number of its enumerator, so giving the enumerators other values
    // changes the expected outcome even if the mail stays the same.
    for (const S_Recipient& recipient : mail.recipients)
        story += std::to_string(static_cast<int>(recipient.kind)) + (recipient.IsValid() ? " valid\n" : " refused\n");
    // Some of these lines hold line breaks. The one with X-C even holds an empty line, which in a
    // mail ends the headers, so the outcome shows what is made of it.
    for (int count = chance.UpTo(3); count > 0; --count)
        mail.extraHeaderLines.Add(C_StringA(chance.Word("X-A: 1|X-B: two\r\n lines|  |X-C: a\r\n\r\nb|").c_str()));
    mail.SetSubject(C_MultiString(ToWide(MakeLetter(chance))));
    mail.SetBody(C_MultiString(ToWide(MakeLetter(chance))));
    for (int count = chance.UpTo(3); count > 0; --count) {
        const std::string name = chance.Word("a.txt|Gr\u00FC\u00DFe.bin|AlternateAttachment.html|with \"marks\".txt");
        const std::string bytes = MakeLetter(chance);
        // The temporary stream is closed at the end of this statement, so the bytes are on disk
        // before Attach looks for the file. A name that was drawn before has its file overwritten.
        // The cut can leave the file empty or split a letter of several UTF-8 bytes.
        std::ofstream(folder + "/" + name) << bytes.substr(0, chance.UpTo(bytes.size() + 1));
        CSMTPAttachment attachment;
        story += attachment.Attach(ToWide(folder + "/" + name)) ? "attached\n" : "not attached\n";
        // The attachment is added even if Attach returned false, so the mail text also shows what
        // a failed one leaves behind.
        mail.AddAttachment(std::move(attachment));
    }
    std::string text(mail.GetText().GetView());
    constexpr std::string_view kBoundary = "BOUNDARY=_";
    constexpr size_t kGuid = 36; // differs each time
    // Cuts the GUID after each marker and keeps the marker. The marker has 10 characters: if it is
    // found at 100, place becomes 110, the 36 characters from there are erased, and the search
    // goes on at 110.
    for (size_t place = 0; (place = text.find(kBoundary, place)) != std::string::npos;)
        text.erase(place += kBoundary.size(), kGuid);
    // The search includes the line break before the header, and date + 2 steps over it to find the
    // end of the line. Erasing from the first break up to the second removes the whole line and
    // leaves one break between its neighbours. The mail must have a Date line that isn't its first
    // line, as erase throws std::out_of_range for npos.
    const size_t date = text.find("\r\nDate: ");
    text.erase(date, text.find("\r\n", date + 2) - date); // it depends on the time zone
    return story + text;
}

TEST(RandomMails, AreWrittenAsBefore)
{
    const TestStage stage;
    // The process number keeps test runs that go on at the same time out of each other's files.
    const std::string folder = testing::TempDir() + "random_mails_" + std::to_string(getpid());
    std::filesystem::create_directories(folder);
    std::string story;
    for (uint32_t seed = 1; seed <= 400; ++seed) {
        Chance chance(seed);
        story += WriteMail(chance, folder);
        // Ten outcomes of 40 mails each, from "mails 40" to "mails 400", so a difference can be
        // narrowed down to 40 seeds. The exchange empties the story for the next group. The last
        // seed must be a multiple of 40, or the mails after the last full group are not compared.
        if (seed % 40 == 0)
            ExpectOutcome("services/outcomes.txt", "mails " + std::to_string(seed), std::exchange(story, {}));
    }
    std::filesystem::remove_all(folder);
}

// --- XML ------------------------------------------------------------------------------------------------------------

// Tells which calls an object gets for its element and those inside of it.
class ToldElement : public C_XmlObject
{
public:
    ToldElement(const char16_t* name, std::string& story)
        : mName(name)
        , mStory(story)
    {
    }
    C_StringU GetName() const override { return mName; }
    bool OnStartElement(const C_StringU& name, const C_StringPairList& attributes, C_XmlStack&) override
    {
        // One line for each start: an element b with the attributes c of 1 and d of 2 gives "begin
        // b c=1 d=2". The attributes keep the order of the list, so a change of that order shows.
        mStory += "begin " + Utf8FromWide(name.GetView());
        for (int32_t i = 0; i < attributes.GetPairCount(); ++i)
            mStory += ' ' + Utf8FromWide(attributes.GetKeyAt(i).GetView()) + '=' +
                      Utf8FromWide(attributes.GetValueAt(i).GetView());
        mStory += '\n';
        return false;
    }
    bool OnOtherEndElement(const C_StringU& name, const C_StringU& text, C_XmlStack&) override
    {
        mStory += "end " + Utf8FromWide(name.GetView()) + ": " + Utf8FromWide(text.GetView()) + '\n';
        return true;
    }

private:
    const C_StringU mName;
    // Belongs to the test and must outlive this object. The test adds the parser's errors to the
    // same string.
    std::string& mStory;
};

TEST(RandomXml, IsReadAsBefore)
{
    std::string story;
    for (uint32_t seed = 1; seed <= 300; ++seed) {
        Chance chance(seed);
        // Beginning and end are drawn apart from each other, so "<o><r>" may be closed by "</r>"
        // alone or not at all. With the loose tags, the unknown entity and the bare "<" in
        // between, many documents are malformed on purpose.
        const std::string text =
            chance.Word("<?xml version=\"1.0\"?>||<?xml version='1.0' encoding='utf-8'?>\n") +
            chance.Word("<r>|<o><r>") +
            Compose(chance,
                    "<a>|</a>|<b c='1' d=\"&lt;2\">|</b>|<e/>|text|&amp;|&#252;|\u00FC|<a>one</a>|<a>two<b/>three</a>|"
                    "<!-- no -->|<![CDATA[<x>]]>|\n|<a name='n'>x</a>|<b value='v'/>|&none;|<",
                    9) +
            chance.Word("</r>|</r></o>|");
        // The object's name may fit the outer element, an inner one or, being empty, none of them.
        ToldElement root(chance.One({u"r", u"", u"o", u"a"}), story);
        C_XmlSaxParser parser(&root);
        // The parser takes the same text either as wide characters or as UTF-8 bytes with their
        // length. The result is dropped here; failures show in the errors told below.
        chance.OneIn(2) ? parser.Parse(ToWide(text)) : parser.ParseMemory(text.data(), text.size());
        for (const C_XmlSaxParser::S_Error& error : parser.GetErrors())
            story += "error " + std::to_string(error.severity) + ' ' + std::to_string(error.line) + ':' +
                     std::to_string(error.column) + '\n';
        story += text + "\n\n";
    }
    ExpectOutcome("services/outcomes.txt", "XML", story);
}

// --- The clipboard --------------------------------------------------------------------------------------------------

std::vector<C_DataExchange::S_Blob> MakeBlobs(Chance& chance)
{
    std::vector<C_DataExchange::S_Blob> blobs;
    // Names may be empty or occur twice, and contents may be empty. Within the braces the name is
    // drawn before the content, since initializers in braces are evaluated from left to right.
    for (int count = chance.UpTo(4); count > 0; --count)
        blobs.push_back({C_StringA(chance.Word("a.txt|b.pdf||long name.bin").c_str()),
                         C_StringA(Compose(chance, "bytes|\n|x|", 9).c_str())});
    return blobs;
}
// Describes a record in one line. The written bytes appear as a digest, which keeps binary data
// out of the outcomes but shows just that they differ, not where.
std::string TellRecord(C_QuarnKelvaneClipboardData& data)
{
    C_Buffer record;
    data.Write(record);
    return std::to_string(data.GetFormatFlags()) + ' ' + data.GetDescriptionText().GetText() + ' ' +
           DigestOf(record.GetData(), static_cast<size_t>(record.GetDataLength())) + '\n';
}

// The record that client and server exchange, before and after it was read.
std::string ExchangeRecord(Chance& chance)
{
    C_QuarnKelvaneClipboardData data;
    C_DataExchange& content = data.content;
    // Each format is drawn on its own, so a record may hold all of them, a few or none.
    if (chance.OneIn(2))
        content.text = C_StringA(chance.Word("text|").c_str());
    if (chance.OneIn(2))
        content.wideText = ToWide(chance.Word("Gr\u00FC\u00DFe \u20AC|"));
    if (chance.OneIn(2))
        content.richText = "{\\rtf1 a}";
    if (chance.OneIn(3))
        content.bitmap.emplace().Create(chance.Between(1, 9), chance.Between(1, 9), 0x80);
    if (chance.OneIn(3))
        content.metafile = "EMF";
    if (chance.OneIn(3))
        content.blobs = MakeBlobs(chance);
    std::string story = TellRecord(data);
    C_Buffer record;
    data.WriteNested(record);
    C_Buffer received = record;
    C_QuarnKelvaneClipboardData read;
    // The target is told even after a refusal, which shows what a failed read leaves in it. After
    // a good one, the two lines of the story can be compared by eye.
    story += read.ReadNested(received) ? "read " : "refused ";
    return story + TellRecord(read);
}

// Data that this program offers to others, and what it reads of them itself.
std::string OfferData(Chance& chance)
{
    const auto source = std::make_shared<COleDataSource>();
    if (chance.OneIn(2))
        PutTextOnDataSourceU(*source, ToWide(chance.Word("one\ntwo|Gr\u00FC\u00DFe \u20AC|{\\rtf1 \\b fat}|")));
    if (chance.OneIn(4))
        PutTextOnDataSourceA(*source, C_StringA(chance.Word("narrow\r\n|{\\rtf1 \\i slanted\\par}").c_str()));
    if (chance.OneIn(4))
        PutRtfOnDataSource(*source, "{\\rtf1 a\\tab b\\par}");
    if (chance.OneIn(3))
        PutBlobsOnDataSource(*source, MakeBlobs(chance));
    // Reads from the same source that was just filled, so both directions of the conversions are
    // covered. The source may also have been left empty.
    const COleDataObject object(source);
    const std::vector<UINT> formats = object.Formats();
    std::string story = "offers " + std::to_string(GetOfferedData(formats)) + (OffersText(formats) ? " text\n" : "\n");
    C_StringU wide;
    if (GetDataObjectText(object, wide))
        story += "text " + Utf8FromWide(wide.GetView()) + '\n';
    if (BuildDropFileListU(object, wide))
        story += "drop " + Utf8FromWide(wide.GetView()) + '\n';
    C_StringA bytes;
    if (GetDataObjectRtf(object, bytes))
        story += std::string("rich ") + bytes.GetText() + '\n';
    if (GetDataObjectBlobDescription(object, bytes))
        story += std::string("blobs ") + bytes.GetText() + '\n';
    // Asks for more blobs than MakeBlobs creates, so at least the last index lies past the end.
    for (int32_t index = 0; index < 5; ++index)
        if (GetDataObjectBlob(object, index, bytes))
            story += std::to_string(index) + ' ' + bytes.GetText() + '\n';
    return story;
}

TEST(RandomExchange, GivesOthersTheSameAsBefore)
{
    std::string story;
    for (uint32_t seed = 1; seed <= 300; ++seed) {
        // Each seed gets a stage of its own, whereas the mails above share one.
        const TestStage stage;
        Chance chance(seed);
        story += ExchangeRecord(chance) + OfferData(chance);
    }
    ExpectOutcome("services/outcomes.txt", "clipboard", story);
}

} // namespace
} // namespace client
