// Rich text in a form: an editor, and a view for finished documents.
#pragma once

#include "editors/content_sync.h"
#include "editors/editor_find.h"
#include "editors/engine/rte_edit.h"
#include "editors/engine/rte_preview.h"
#include "editors/engine/rte_ruler.h"
#include "editors/engine/rte_toolbar.h"
#include "forms/context_menu.h"
#include "forms/tab_handling.h"
#include "forms/window_element.h"
#include "gui/menu_bar.h"

namespace client {

class C_Feme_RTFEdit : public T_WindowContainer<CWnd>,
                       public I_Fe__RteEdit,
                       public C_Fe__WinEditorFind,
                       public C_Fe__GetHandleTab,
                       public I_Gui_StandaloneMenuListener,
                       public C_Client__ContextMenu
{
public:
    C_Feme_RTFEdit(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool SendChangedValue(C_Client__Element* cause, bool commit, bool flag) override;
    bool UpdateFont() override; // of the selection, too, when the server chose another one
    void OnFormatIdChanged() override;
    bool AcceptsFocus() const override { return !IgnoresMouse(); }
    bool IsOwnWindow(HWND window) const override;
    HWND SetFocus(bool quiet) override;
    I_KeyboardGuest* GetOwnBar() override { return HasMenuBar() ? &mMenuBar : nullptr; }
    C_StringU GetText() const override;
    C_StringU GetSelectedText() const override;
    void WriteXmlContent(C_XmlString& xml) const override;
    bool CanMeasureContent() const override { return true; }
    bool UsesGivenSize() const override { return true; }
    bool MeasureContentSize(bool horizontal, bool vertical, int32_t givenWidth, int32_t givenHeight, int32_t& width,
                            int32_t& height) override;

    C_Fe__RteEdit& GetEditor() { return mEdit; }

    // --- Commands and questions of the server ---

    void InsertImage(int32_t graphicId) override;
    void InsertContent(const C_MultiString& name) override; // a placeholder
    void SetText(const C_MultiString& text) override;       // in the place of the selection
    void SetTextList(const C_MultiStringList& texts) override;
    void RtfSetField(const C_StringA& name, const C_MultiString& text) override;
    void RtfSetFieldEx(const C_StringA& name, const C_MultiString& text, bool all) override;
    void RtfFindText(const C_StringA& name, bool all) override;
    void RtfReplaceText(const C_StringA& name, const C_StringA& newName, bool all) override;
    void RtfInsertA(const C_StringA& bookmark) override;
    void RtfInsertB(const C_StringA& bookmark) override;
    void RtfSetRange(int32_t foreground, int32_t background) override;
    void RtfApplyBufferA(C_Buffer& styles) override;
    void RtfApplyBufferB(C_Buffer& viewName) override;
    void RtfSetValue(int32_t zoom) override;
    void QueryEditorViewToggleA(Request, Answer answer) override { answer.WriteInt32(HasRuler()); }
    void QueryRtfValue(Request, Answer answer) override;
    void QuerySelectedText(Request, Answer answer) override;
    void QueryText(Request, Answer answer) override;
    void QueryRtfContent(Request, Answer answer) override;

    bool FindText(const C_SyntaxEditor::S_Search& search, int32_t start) override;

    // --- What the editor asks ---

    C_Client__Element* GetElement() override { return this; }
    void OnLinkClicked(const std::u16string& target) override;
    void OnEditorFocus() override;
    void OnEditorContextMenu(CPoint point) override;
    bool TabLeavesEditor() const override;
    bool LeavesWithTab() const override { return TabLeavesEditor(); }
    bool KeepsCtrlTab() const override; // in a cell, where the key alone goes to the next one
    bool IgnoresMouse() const override { return mAttributeWord & kIgnoresMouse; }
    void OnEditorClick() override { SendSelectTrigger(); }
    bool HasMenuBar() const override { return mMenuBar.m_hWnd != 0; }
    void ShowMenuBar(bool show) override;
    void SetEditorModeFlag(bool show) override { ShowMenuBar(show); }
    void SetSpellCheck(bool on) override; // whether the user may choose its language
    void RtfSetOption(int32_t group, bool on, int32_t mask) override;
    void SetEditorViewToggleA(bool show) override { ShowRuler(show); }
    void SetEditorViewToggleB(bool show) override { ShowToolbar(show); }
    bool HasToolbar() const override { return mToolbar.m_hWnd != 0; }
    void ShowToolbar(bool show) override;
    bool HasRuler() const override { return mRuler.m_hWnd != 0; }
    void ShowRuler(bool show) override;
    void OnEditorChanged() override;
    void OnEditorScrolled() override;
    bool MayClosePreview() const override { return mPreviewCloses; }
    void OnCopiesPrinted(int32_t copies) override;
    void OnPreviewChanged() override;

    void UpdateMenuItem(HMENU menu, int position) override;
    void OnMenuCommand(int32_t command) override { mEdit.ExecuteCommand(static_cast<uint32_t>(command)); }

protected:
    static constexpr uint32_t kContentGroup = 0x10000;
    static constexpr uint32_t kPreviewGroup = 0x20000;
    enum : int32_t { kMenuBarId = 2, kToolbarId, kPreviewBarId, kRulerId }; // of the windows beside the editor's
    enum Attribute : uint32_t {
        kScrollsAcross = 0x100,
        kScrollsDown = 0x200,
        kTabLeaves = 0x1000,
        kHasToolbar = 0x8000,
        kHasRuler = 0x10000,
        kHasMenuBar = 0x20000,
        kBreaksPages = 0x2000, // also when read-only
        kOffersNoPrinting = 0x4000,
        kIgnoresMouse = 0x40000,
    };

    virtual bool IsResult() const { return false; }
    virtual HMENU BuildMenu() const { return BuildEditorMenu(IsResult()); } // of the bar
    virtual HMENU BuildContextMenu() const
    {
        return BuildEditorContextMenu(IsResult(), mEdit.GetEngine().GetCell().has_value());
    }
    // Notes changes, or writes the document and whatever made it go.
    virtual bool SendContent(bool force, C_Client__Element* cause);
    void WriteDocument(C_Buffer& buffer);
    virtual void PrepareResultView() {}
    // How documents travel: here as RTF.
    virtual bool ReadDocument(C_Buffer& reader);
    virtual void SetDocumentText(std::string_view text);
    virtual void SetWideText(std::u16string_view text) { mEdit.GetEngine().LoadText(text); }
    virtual std::string ExportDocument() const { return mEdit.GetEngine().GetRtfText(); }

    void ApplyStyles(uint32_t oldAttributes) override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnSetFocus(CWnd* former) override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void ShowTracked() override;
    void SkipTracked() override { ShowOwnMenu(); }

    C_Fe__RteEdit mEdit;
    C_EditorContentSync mContent;

private:
    DWORD GetScrollBars() const;
    void ReadPreview(C_Buffer& reader);
    void SetLanguage();
    void MarkFieldTexts(const C_MultiStringList& former);
    void ShowOwnMenu();
    void AppendOwnMenu(C_Gui__BmpMenuBase& menu);
    void PlaceWindows();
    bool ForEachField(const C_StringA& name, bool all, const std::function<TextPlace(const S_FoundField&)>& change);

    C_Gui__MenuBar mMenuBar;
    C_RteToolbar mToolbar;
    C_RteRuler mRuler;
    C_RtePreviewBar mPreviewBar;        // in place of the other two
    CMenu mMenu;                        // of the bar
    C_MultiStringList mFieldTexts;      // become fields wherever they stand
    std::optional<bool> mPreviewPrints; // while the server shows the preview
    bool mPreviewCloses = true;
    bool mHadToolbar = false; // before the preview
    bool mHadRuler = false;
    int32_t mStyleInUse = -1;
    bool mbHasNotedChanges = false; // the server was told of them, but did not get them
};

// Shows a document that cannot be changed, with graphics of the server in it.
class C_Feme_RTFErgebnis : public C_Feme_RTFEdit
{
public:
    using C_Feme_RTFEdit::C_Feme_RTFEdit;

protected:
    bool IsResult() const override { return true; }
    bool SendContent(bool force, C_Client__Element* cause) override;
    void PrepareResultView() override; // puts the graphics into their places

private:
    // True: there were some. `box`: the text is that of a box.
    bool FillGraphics(C_RichTextEngine& engine, const S_TextObject* box = nullptr);
    bool FillBoxes(C_RichTextEngine& engine);
};

} // namespace client
