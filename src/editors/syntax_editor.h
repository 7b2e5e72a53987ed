// The script editor in a form: beside the text, its marks travel, and what a profiler measured.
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

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void WriteElementInfo(C_Buffer& buffer) override;
    void OnCreated(bool uiChanged) override;
    void AskForTooltip(const POINT& position) override;
    bool UpdateFont() override { return false; } // the user has one for scripts

    void SetCurrentLine(int32_t line) override;
    void SetLineListA(const C_IntList& lines) override { PostponeMarks(kBreakpoint, lines); }
    void SetLineListB(const C_IntList& lines) override { PostponeMarks(kBreakpoint + 1, lines); }
    void SetLineListC(const C_IntList& lines) override { PostponeMarks(kBreakpoint + 2, lines); }
    void SetLineListD(const C_IntList& lines) override { PostponeMarks(kBreakpoint + 3, lines); }
    void SetLineListE(const C_IntList& characters) override { PostponeMarks(kStatement, characters); }
    void SetLineListF(const C_IntList& lines) override;
    void SetSyntaxFlag(bool on) override { ShowLineNumbers(on); }
    void SyntaxActionA() override;
    void SyntaxActionB() override { CompleteWord(); }
    void SyntaxActionC() override { OpenCompletionList(); }
    void SetCompletionLists(const C_StringListA (&lists)[4]) override;
    void SetProfilerSeriesA(const C_IntList& values) override { SetProfile(kHits, values); }
    void SetProfilerSeriesB(const C_IntList& values) override { SetProfile(kLocalTime, values); }
    void SetProfilerSeriesC(const C_IntList& values) override { SetProfile(kTotalTime, values); }
    void SyntaxActionD() override { GoToMatchingBrace(); }

protected:
    std::vector<C_MultiString> GetTextElements() const override;
    std::span<const MenuItem> GetMenuItems() const override;
    void UpdateMenu(CMenu& menu) const override;
    void OnMarkerChanged() override;
    C_GDIImage* FindPicture(int32_t id) override;
    BOOL OnExecuteCommand(UINT id) override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

private:
    void PostponeMarks(int marker, const C_IntList& values);
    void SendMarkerEvent();

    C_DifferenceMultiStringArray mMarginTexts;                          // what identifiers in the text are called
    std::array<C_IntList, kLastScriptMark + 1> mKnownMarks;             // by marker, as the server has them
    std::array<std::optional<C_IntList>, kStatement + 1> mPendingMarks; // set when all of an exchange is read
    std::optional<int32_t> mPendingLine;
    int32_t mReportedStart = -1;
    int32_t mReportedEnd = -1;
};

} // namespace client
