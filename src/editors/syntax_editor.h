// The script editor in a form. Besides the text, marks and the results of a profiler travel between it and the server.
#pragma once

#include "editors/text_editor_element.h"

#include "base/records/difference_arrays.h"
#include "forms/windows/tooltip_requests.h"

#include <array>
#include <optional>

namespace client {

class C_Feme_SyntaxEditor : public C_TextEditorElement, public I_TooltipAsker
{
public:
    C_Feme_SyntaxEditor(C_Buffer& reader, C_Client__Form* form);
    static const S_WidgetCommands kCommands;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void WriteElementInfo(C_Buffer& buffer) override;
    void OnCreated(bool uiChanged) override;
    void AskForTooltip(const POINT& position) override;
    bool UpdateFont() override { return false; } // scripts have a font that the user chooses

    // --- Commands of the server ---

    void SetCurrentLine(int32_t line);
    // Marks lines, or the characters of the current statement. The marks are set at the end of the exchange.
    template <int marker> void SetMarks(const C_IntList& values) { PostponeMarks(marker, values); }
    void SetBookmarks(const C_IntList& lines);
    template <Profile kind> void SetMeasured(const C_IntList& values) { SetProfile(kind, values); }
    void CommentLines(); // or turns comments into code again
    void CompleteWordAtCaret();
    void OfferWords();
    void OfferWordsOfServer(const C_StringListA& pictures, const C_StringListA& words);

protected:
    std::vector<C_MultiString> GetTextElements() const override;
    std::span<const MenuItem> GetMenuItems() const override;
    void UpdateMenu(CMenu& menu) const override;
    void OnMarkerChanged() override;
    C_GDIImage* FindPicture(int32_t id) override;
    BOOL OnExecuteCommand(UINT id) override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;

private:
    void PostponeMarks(int marker, const C_IntList& values);
    bool TakeKeyboard(); // for a list that needs the keyboard; false if the user can't write here
    void SendMarkerEvent();

    C_DifferenceMultiStringArray mMarginTexts;              // the names of identifiers in the text
    std::array<C_IntList, kLastScriptMark + 1> mKnownMarks; // by marker, as the server knows them
    // They are set when the whole exchange has been read.
    std::array<std::optional<C_IntList>, kStatement + 1> mPendingMarks;
    std::optional<int32_t> mPendingLine;
    int32_t mReportedStart = -1;
    int32_t mReportedEnd = -1;
};

} // namespace client
