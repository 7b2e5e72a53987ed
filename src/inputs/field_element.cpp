#include "inputs/field_element.h"

#include "base/values/display_format.h"
#include "diagnostics/secrets.h"
#include "forms/format_cache.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/snapshot.h"
#include "gui/lengths.h"

namespace client {

bool FollowFont(C_Client__Element& field, int32_t frame, int32_t& contentHeight)
{
    constexpr WidgetLength kAboveText{1};
    const S_Rect4* insets = field.GetInsets();
    const int32_t height = GetFontHeight(field.C_Client__Element::GetFont()) + kAboveText + frame +
                           (insets ? insets->top + insets->bottom : 0);
    const bool changed = std::exchange(contentHeight, height) != height;
    if (field.GetEdgeMode(kBottom) == kModeFix) {
        S_ServerRect rect = field.GetServerRect();
        rect[kBottom] = height;
        field.SetServerRect(rect, ReportPlace::IfChanged);
    }
    return changed;
}

void PassTabOn(const C_Client__Element& field)
{
    if (const CWnd* form = field.GetForm()->GetFormWindow())
        form->SendMessage(WM_CHAR, VK_TAB);
}

bool FitsMask(const C_StringU& text, const C_StringU& mask)
{
    C_Format format;
    return format.Set(mask, C_MultiString(), nullptr) && format.IsValidText(C_MultiString(text));
}

C_StringU FindMask(const C_Client__Element& field, int32_t formatRef)
{
    return formatRef ? field.GetController()->GetFormatCache().GetFormatText(formatRef) : C_StringU();
}

void TakeLateFormat(C_MaskEdit& edit, const C_StringU& format)
{
    if (format.IsEmpty() || !edit.GetFormatText().IsEmpty())
        return;
    const C_StringU value = edit.BuildDisplayText(true);
    if (!FitsMask(value, format))
        return;
    const S_Selection selection = edit.GetSelection();
    edit.SetFormat(format);
    edit.SetValueText(value);
    edit.SetSel(selection.start, selection.end);
}

void RecordEnteredText(C_Client__Element& field, C_Buffer& buffer, const C_StringU& text, bool isPassword)
{
    if (isPassword)
        KeepOutOfLogs(text);
    field.GetController()->RecordValue(buffer, field, text, isPassword);
}

bool SaveRestoreText(C_MaskEdit& edit, const C_StringU& known, bool restore, S_UnsentValue& value)
{
    if (restore) {
        edit.SetValueText(value.text);
        edit.GoOnTyping();
        return true;
    }
    value.text = edit.BuildDisplayText(true);
    if (value.text == known && !edit.IsTyped())
        return false;
    edit.NoteTyping();
    edit.SetValueText(known);
    return true;
}

void PaintFocusCorner(HDC dc, HWND edit, const C_Client__Element& field)
{
    if (platform::GetFocus() == edit && !t_SnapshotRendering)
        DrawFocusCorner(dc, 0, 0, field.GetStyle(false) & kColouredFrame, field.GetStateColors(kEditorColours).frame);
}

S_ShortcutKey EditingKey(char letter)
{
    constexpr uint32_t kDeleteEntry = 0xFFFE;
    S_ShortcutKey key;
    key.key = letter ? static_cast<uint32_t>(letter) : kDeleteEntry;
    key.isCtrl = letter != 0;
    return key;
}

} // namespace client
