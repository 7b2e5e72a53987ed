// What the elements for long plain texts and for scripts have in common: they are editors, and their text goes to the
// server when the focus leaves.
#pragma once

#include "editors/editor_find.h"
#include "syntax/spell_editor.h"

#include "forms/context_menu.h"
#include "forms/unsent_choice.h"
#include "forms/window_element.h"
#include "platform/menu/menu.h"

namespace client {

class C_TextEditorElement : public T_WindowElement<C_SpellEditor>,
                            public C_Client__ContextMenu,
                            public C_Fe__WinEditorFind
{
public:
    C_TextEditorElement(C_Buffer& reader, C_Client__Form* form);
    ~C_TextEditorElement() override;
    static const S_WidgetCommands kCommands;

    void CreateElementWindow() override;
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    bool IsOwnWindow(HWND window) const override;
    bool UpdateFont() override;
    void QueueRedraw() override;
    C_StringU GetText() const override { return GetTextU(); }
    void WriteXmlContent(C_XmlString& xml) const override;

    // --- Commands and questions of the server ---

    void SelectCharacters(int32_t first, int32_t last); // characters are counted from 1
    void ReplaceSelectedText(const C_MultiString& text);
    void RestoreEditorState(C_Buffer& state);
    void QueryWholeText(C_Buffer& answer);
    void QuerySelectedText(C_Buffer& answer); // answers the selected text, or the word at the caret
    void QueryEditorState(C_Buffer& answer);
    bool FindText(const S_Search& search, int32_t start) override;

protected:
    enum Attribute : uint32_t {
        kScrollsAcross = 0x100,
        kScrollsDown = 0x200,
        kTabLeaves = 0x1000,
    };

    void ReadSetup(C_Buffer& reader, const C_StringA& keywords, int32_t tabWidth);
    // Shows a text of the server, unless the user has typed a newer one. If it is the same text as before, the undo
    // steps stay.
    void ShowText(const C_MultiString& text);
    // Takes note of a text of the server. False if the user has typed a newer one: the server has only repeated the
    // text in which he began, or what he typed is still on its way. Any other text is that of another record.
    bool NoteKnownText(const C_MultiString& text);
    void ReplaceText(const C_MultiString& text, bool isUnsent);
    void ChangeForServer(const std::function<void()>& change); // a change by an order, which is no typing
    bool MayWrite() const { return IsInsideEnabled() && !IsInsideReadOnly(); }
    virtual std::vector<C_MultiString> GetTextElements() const { return {}; }
    virtual std::span<const MenuItem> GetMenuItems() const = 0; // what follows the commands of all editors
    virtual void UpdateMenu(CMenu& menu) const;

    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    void OnFindRequest() override;
    void OnReplaceRequest() override;
    void OnFindAgain(bool backwards) override;
    void OnSearched(const S_Search& search) override;
    void OnTextModified(const S_EditorNotice& notice) override;
    int32_t GetProtocolVersion() const override { return GetProtocol(); }
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL OnExecuteCommand(UINT id) override;
    void OnSetFocus(CWnd* former) override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    void OnNcCalcSize(BOOL whole, NCCALCSIZE_PARAMS* sizes) override;
    void OnNcPaint() override;
    void SkipTracked() override { ShowOwnMenu(GetRequestedPoint()); }
    virtual bool AsksServerForMenu() const { return true; }
    virtual bool ContinuesSearchOfOthers() const { return true; } // with F3, where nothing was searched yet

    C_UnsentChoice mUnsentText{*this};
    C_StringU mKnownText; // what the server knows

private:
    bool mIsTyped = false; // the user has changed the text since the server heard or changed it

    void AppendOwnMenu(C_Gui__BmpMenuBase& menu) const override;
};

} // namespace client
