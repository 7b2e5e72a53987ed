// What the server can tell and ask an element beyond its attributes: one operation for each command, of which every
// family of elements overrides those that it understands. Most elements ignore most of them.
#pragma once

#include "base/records/buffer.h"
#include "base/records/containers.h"

namespace client {

class I_FLib__WidgetCommand
{
public:
    virtual ~I_FLib__WidgetCommand() = default;

    // Queries read their request and append the answer.
    using Request = C_Buffer&;
    using Answer = C_Buffer&;

    virtual void SetEditorViewToggleA(bool) {} // ruler
    virtual void SetEditorViewToggleB(bool) {} // toolbar
    virtual void QueryEditorViewToggleA(Request, Answer) {}
    virtual void QueryTableValue(Request, Answer) {}
    virtual void SetTreeOption(bool) {}
    virtual void SetScrollPosition(int32_t /*x*/, int32_t /*y*/) {}
    virtual void QueryScrollPosition(Request, Answer) {}
    virtual void SetSelection(int32_t /*start*/, int32_t /*end*/) {}
    virtual void SetCurrentLine(int32_t) {}
    virtual void SetLineListA(const C_IntList&) {} // lines with markers 2 to 6
    virtual void SetLineListB(const C_IntList&) {}
    virtual void SetLineListC(const C_IntList&) {}
    virtual void SetLineListD(const C_IntList&) {}
    virtual void SetLineListE(const C_IntList&) {}
    virtual void SetLineListF(const C_IntList&) {} // lines with the first marker
    virtual void SetProfilerSeriesA(const C_IntList&) {}
    virtual void SetProfilerSeriesB(const C_IntList&) {}
    virtual void SetProfilerSeriesC(const C_IntList&) {}
    virtual void SetSyntaxFlag(bool) {} // line numbers
    virtual void SyntaxActionA() {}     // comment lines
    virtual void SyntaxActionB() {}     // complete the word
    virtual void SetCompletionLists(const C_StringListA (&)[4]) {}
    virtual void SyntaxActionC() {} // open the completion list
    virtual void SyntaxActionD() {} // go to the matching brace
    virtual void QueryEditorState(Request, Answer) {}
    virtual void ApplyEditorState(C_Buffer&) {}
    virtual void SetCellColorA(int32_t) {}
    virtual void SetCellColorB(int32_t) {}
    virtual void SetTableFlagA(bool) {}
    virtual void SetTableFlagB(bool) {}
    virtual void SetTableFlagC(bool) {}
    virtual void SetTableFlagD(bool) {}
    virtual void TableAction() {}
    virtual void InsertImage(int32_t /*graphicId*/) {}
    virtual void InsertContent(const C_MultiString&) {}
    virtual void SetText(const C_MultiString&) {}   // replaces the selection; never the whole text
    virtual void SetHorizontalAlignment(int32_t) {} // 0 left, 1 centre, 2 right
    virtual void SetVerticalAlignment(int32_t) {}
    virtual void SetGraphicMode(int32_t) {}
    virtual void SetTableCursor(int32_t /*column*/, int32_t /*row*/) {}
    virtual void QueryTableCursor(Request, Answer) {}
    virtual void QuerySelectedText(Request, Answer) {} // answers the whole text
    virtual void QueryText(Request, Answer) {}         // answers the selected text, or the word at the caret
    virtual void QueryRtfContent(Request, Answer) {}
    virtual void QueryTableContent(Request, Answer) {}
    virtual void SetTextList(const C_MultiStringList&) {}
    virtual void SelectIds(int32_t /*id*/) {} // one call for each
    virtual void DeselectIds(int32_t /*id*/) {}
    virtual void RtfSetField(const C_StringA& /*name*/, const C_MultiString& /*value*/) {}
    virtual void RtfSetFieldEx(const C_StringA& /*name*/, const C_MultiString& /*value*/, bool) {}
    virtual void RtfReplaceText(const C_StringA& /*search*/, const C_StringA& /*replacement*/, bool) {}
    virtual void RtfFindText(const C_StringA&, bool) {}
    virtual void SetSpellCheck(bool) {}
    virtual void SetEditorModeFlag(bool) {} // menu bar
    virtual void RtfSetValue(int32_t) {}
    virtual void QueryRtfValue(Request, Answer) {}
    virtual void SetTableColorA(int32_t) {}         // every other row
    virtual void SetTableColorB(int32_t) {}         // the row under the pointer
    virtual void SetTableColorC(int32_t) {}         // its text
    virtual void ApplyTableData(const C_Buffer&) {} // where something may be dropped
    virtual void SetGraphicRect(int32_t, int32_t, int32_t, int32_t) {}
    virtual void RtfInsertA(const C_StringA&) {}
    virtual void RtfInsertB(const C_StringA&) {}
    virtual void RtfSetRange(int32_t, int32_t) {}
    virtual void RtfApplyBufferA(C_Buffer&) {}
    virtual void RtfApplyBufferB(C_Buffer&) {}
    virtual void RtfSetOption(int32_t, bool, int32_t) {}
    virtual void QueryFormInfo(Request, Answer) {}
    virtual void SetGraphicShape(const C_StringA&) {} // "LINE", "RECTANGLE" ...
    virtual void SetColumnFlag(bool) {}               // fits the width to the cells
    virtual void SetGraphicText(const C_MultiString&) {}
};

} // namespace client
