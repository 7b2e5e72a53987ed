// The element that shows finished documents of rich text.
#pragma once

#include "editors/rich_text_editor.h"

namespace client {

// Shows a document that cannot be changed, with graphics of the server in it.
class C_Feme_RTFErgebnis : public C_Feme_RTFEdit
{
public:
    using C_Feme_RTFEdit::C_Feme_RTFEdit;

protected:
    bool IsResult() const override { return true; }
    bool SendContent(bool force, C_Client__Element* cause) override;
    void PrepareResultView() override; // puts graphics of the server into their places

private:
    // Returns true if there were any. `box` is the box in which the text stands; null: none.
    bool FillGraphics(C_RichTextEngine& engine, const S_TextObject* box = nullptr);
    bool FillBoxes(C_RichTextEngine& engine);
};

} // namespace client
