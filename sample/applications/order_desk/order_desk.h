// The demonstration: a small shop that takes orders over one form. It holds the state; the client only shows it.
#pragma once

#include "sample/commands.h"
#include "sample/elements/choices.h"

#include "base/values/date.h"

namespace sample {

class OrderDesk
{
public:
    OrderDesk();

    // The commands that the client gets first.
    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);

private:
    struct S_Line
    {
        int32_t article;
        int32_t quantity;
        client::C_DateTime delivery;
    };

    int32_t GetArticle() const;
    bool IsEmpty() const;
    void TakeQuantity(double quantity, Update& update);
    void TakeDelivery(const client::C_DateTime& day, Update& update);
    void TakeTip(double tip, Update& update);
    void AddLine(Update& update);
    void ChangeLine(size_t line, double quantity, Update& update);
    void ChangeDelivery(size_t line, const client::C_DateTime& day, Update& update);
    void Clear(Commands& commands, Update& update); // asks first if there is something to lose
    void ClearLines(Update& update);
    void ShowLines(Update& update) const; // with their total
    std::string WriteOrder() const;       // the order as text for the printer
    void AskToSend(Commands& commands) const;
    void Send(Update& update);
    void Close(Commands& commands) const;

    Form mForm;
    std::vector<S_Line> mLines;
    std::string mCustomer;
    RadioGroup mArticles;
    RadioGroup mCustomerKind;
    client::C_DateTime mDelivery;
    int32_t mQuantity = 1;
    int32_t mTip = 0; // in cents
    int32_t mOrderNumber = 1;
};

} // namespace sample
