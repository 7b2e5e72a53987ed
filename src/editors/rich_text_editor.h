// The element in which the user writes rich text. Its orders from the server are in `rich_text_commands.cpp`; the bars
// and menus around the text are in `rich_text_bars.cpp`.
#pragma once

#include "editors/content_sync.h"
#include "editors/editor_find.h"
#include "editors/engine/rte_edit.h"
#include "editors/engine/rte_preview.h"
#include "editors/engine/rte_ruler.h"
#include "editors/engine/rte_toolbar.h"
#include "forms/context_menu.h"
#include "forms/tab_handling.h"
#include "forms/unsent_choice.h"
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
    static const S_WidgetCommands kCommands;

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    bool UpdateFont() override; // also of the selection, when the server chose another one
    void OnFormatIdChanged() override;
    void QueueRedraw() override;
    bool AcceptsFocus() const override { return !IgnoresMouse(); }
    bool IsOwnWindow(HWND window) const override;
    using C_Client__Element::SetFocus;
    CWnd* GetFocusPart() override { return &mEdit; }
    C_Gui__MenuBar* GetOwnBar() override { return HasMenuBar() ? &mMenuBar : nullptr; }
    C_StringU GetText() const override;
    C_StringU GetSelectedText() const;
    void WriteXmlContent(C_XmlString& xml) const override;
    bool UsesGivenSize() const override { return true; }
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

    C_Fe__RteEdit& GetEditor() { return mEdit; }

    // --- Commands and questions of the server ---

    void InsertGraphic(int32_t graphicId);
    virtual void InsertNamedPlace(const C_MultiString& name); // marks a place that the server fills in later
    virtual void InsertText(const C_MultiString& text);       // rich text, HTML or plain text
    void SetFieldTexts(const C_MultiStringList& texts);       // these become fields wherever they stand
    void InsertField(const C_MultiString& text, const C_StringA& name);
    // These change the fields of a name: the one at the caret, or all.
    void SetFieldText(const C_MultiString& text, const C_StringA& name, bool all);
    void TurnFieldIntoText(const C_StringA& name, bool all);
    void RenameField(const C_StringA& name, const C_StringA& newName, bool all);
    void GoToBookmark(const C_StringA& name);
    void SetBookmark(const C_StringA& name);
    void SetTextColours(int32_t foreground, int32_t background); // changes the selected text
    void ReadStyles(C_Buffer& styles);
    void OfferLanguages(bool on); // the user may choose the language for the spelling
    void SetEditorOption(int32_t group, bool on, int32_t mask);
    void SetViewByName(const C_StringA& name);
    void SetZoom(int32_t percent);
    void QueryRuler(C_Buffer& answer) { answer.WriteInt32(HasRuler()); }
    void QueryZoom(C_Buffer& answer);
    void QueryDocument(C_Buffer& answer);
    void QuerySelectedText(C_Buffer& answer); // answers the selected text, or the word at the caret
    void QueryFields(C_Buffer& answer);

    void ChangeForServer(const std::function<void()>& change); // the server knows of it, unlike of what the user writes
    bool FindText(const C_SyntaxEditor::S_Search& search, int32_t start) override;

    // --- What the editor asks ---

    C_Client__Element* GetElement() override { return this; }
    void OnLinkClicked(const std::u16string& target) override;
    void OnEditorFocus() override;
    void OnEditorContextMenu(CPoint point) override;
    bool TabLeavesEditor() const override;
    bool LeavesWithTab() const override { return TabLeavesEditor(); }
    bool KeepsCtrlTab() const override; // in a table's cell, where Tab alone goes to the next cell
    bool IgnoresMouse() const override { return mAttributeWord & kIgnoresMouse; }
    void OnEditorClick() override { SendSelectTrigger(); }
    bool HasMenuBar() const override { return mMenuBar.m_hWnd != 0; }
    void ShowMenuBar(bool show) override;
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
    void OnMenuCommand(int32_t command) override;

protected:
    static constexpr uint32_t kContentGroup = 0x10000;
    static constexpr uint32_t kPreviewGroup = 0x20000;
    // Ids of the windows beside the editor's own.
    enum : int32_t { kMenuBarId = 2, kToolbarId, kPreviewBarId, kRulerId };
    enum Attribute : uint32_t {
        kScrollsAcross = 0x100,
        kScrollsDown = 0x200,
        kTabLeaves = 0x1000,
        kHasToolbar = 0x8000,
        kHasRuler = 0x10000,
        kHasMenuBar = 0x20000,
        kBreaksPages = 0x2000, // page breaks may be set, also when read-only
        kOffersNoPrinting = 0x4000,
        kIgnoresMouse = 0x40000,
    };

    virtual bool IsResult() const { return false; }
    virtual HMENU BuildMenu() const { return BuildEditorMenu(IsResult()); } // the menu of the menu bar
    virtual HMENU BuildContextMenu() const
    {
        const C_RichTextEngine& engine = mEdit.GetEngine();
        return BuildEditorContextMenu(IsResult(), engine.GetCell().has_value(),
                                      engine.IsReadOnly() && mAttributeWord & kBreaksPages);
    }
    // Without `force`, only notes that the document has changed. With it, writes the document and the event of `cause`.
    virtual bool SendContent(bool force, C_Client__Element* cause);
    void WriteDocument(C_Buffer& buffer);
    virtual void PrepareResultView() {}
    bool ReadDocument(C_Buffer& reader); // false: there is none to be shown
    void ShowReadDocument();
    // The following say how documents travel: here as RTF.
    virtual bool ReadContent(C_Buffer& reader, C_EditorContentSync& content) const;
    virtual void SetDocumentText(std::string_view text, std::shared_ptr<const void> owner); // null: the text is copied
    virtual void SetWideText(std::u16string_view text) { mEdit.GetEngine().LoadText(text); }
    virtual std::string ExportDocument() const { return mEdit.GetEngine().GetRtfText(); }

    // Returns a graphic of the server as the bytes of a file; empty if it is not there.
    std::string GetGraphicFile(int32_t id) const;

    void ApplyStyles(uint32_t oldAttributes) override;
    void TakeColours();
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void SkipTracked() override { ShowOwnMenu(GetRequestedPoint()); }

    C_Fe__RteEdit mEdit;
    C_EditorContentSync mContent;
    C_UnsentChoice mUnsentDocument{*this};

private:
    DWORD GetScrollBars() const;
    bool IsUserWriting() const;
    bool IsUserHere() const;
    void ReadPreview(C_Buffer& reader);
    void SetLanguage();
    void MarkFieldTexts(const C_MultiStringList& former);
    void AppendOwnMenu(C_Gui__BmpMenuBase& menu) const override;
    void PlaceWindows();
    C_StringA DescribeContent() const; // for the recorder of steps
    void NoteKnownContent();
    bool ForEachField(const C_StringA& name, bool all, const std::function<TextPlace(const S_FoundField&)>& change);

    C_Gui__MenuBar mMenuBar;
    C_RteToolbar mToolbar;
    C_RteRuler mRuler;
    C_RtePreviewBar mPreviewBar;        // shown in place of toolbar and ruler
    CMenu mMenu;                        // the menu of the menu bar
    C_MultiStringList mFieldTexts;      // these texts become fields wherever they stand
    std::optional<bool> mPreviewPrints; // set while the server shows the preview
    bool mPreviewCloses = true;
    bool mHadToolbar = false; // what was shown before the preview
    bool mHadRuler = false;
    int32_t mStyleInUse = -1;
    C_StringA mKnownContent;        // what the server knows, for recorded steps that end while the user types
    uint32_t mKnownChanges = 0;     // the number of changes when the server last heard of the document or changed it
    bool mbHasNotedChanges = false; // the server knows that there are changes, but does not have them yet
};

} // namespace client
