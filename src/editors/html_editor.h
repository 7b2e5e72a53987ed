// Editors for HTML in a form, and a view for finished pages. Both are editors of rich text whose documents travel as
// HTML.
#pragma once

#include "editors/rich_text_editor.h"

namespace client {

class C_Feme_HTMLEdit : public C_Feme_RTFEdit
{
public:
    using C_Feme_RTFEdit::C_Feme_RTFEdit;
    static const S_WidgetCommands kCommands;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override
    {
        if (groups & kContentGroup)
            UpdateFont(); // texts for which the page names no font get that of the element
        C_Feme_RTFEdit::ReadGroups(reader, groups & kContentGroup); // for HTML the server can't open the print preview
    }
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    void OnLinkClicked(const std::u16string& target) override; // opens the link's target
    void InsertNamedPlace(const C_MultiString& name) override; // the name becomes a link in braces
    void InsertText(const C_MultiString& text) override;
    bool IsBrowsing() const override { return mIsBrowsing; }
    bool MayEditPage() const override { return !IsInsideReadOnly(); }
    void Browse(bool on) override;

protected:
    bool SendContent(bool withTrigger, C_Client__Element* cause) override;
    bool ReadContent(C_Buffer& reader, C_EditorContentSync& content) const override
    {
        return content.ReadContent(reader);
    }
    void SetDocumentText(std::string_view text, std::shared_ptr<const void> owner) override;
    void SetWideText(std::u16string_view text) override;
    bool IsHtml() const override { return true; }
    std::string ExportDocument() const override;
    HMENU BuildMenu() const override;
    HMENU BuildContextMenu() const override { return BuildMenu(); } // the bar's menus, one below the other
    void ApplyStyles(uint32_t oldAttributes) override;

    bool GoToName(const std::u16string& name); // scrolls to a place with this name; false if there is none
    // Returns the path of a file that the page refers to. Its address counts from the page's own folder.
    C_StringU FindBesidePage(const std::u16string& source) const;

    C_StringU mFolder; // of the page's file, with the last separator; empty for a page that the server sent

private:
    bool mIsBrowsing = false;
    std::pair<bool, bool> mFormerMarks; // whether grid and marks were shown before the page was shown as in a browser
};

// In this view links to files show these, and the user can go back.
class C_Feme_HTMLErgebnis : public C_Feme_HTMLEdit
{
public:
    using C_Feme_HTMLEdit::C_Feme_HTMLEdit;

    void CreateElementWindow() override;
    void OnLinkClicked(const std::u16string& target) override;
    bool CanGoBack() const override { return !mFormerPages.empty(); }
    void GoBack() override;

protected:
    void SetDocumentText(std::string_view text, std::shared_ptr<const void> owner) override
    {
        mFolder = C_StringU();
        C_Feme_HTMLEdit::SetDocumentText(text, std::move(owner));
    }
    void SetWideText(std::u16string_view text) override
    {
        mFolder = C_StringU();
        C_Feme_HTMLEdit::SetWideText(text);
    }
    bool IsResult() const override { return true; }
    HMENU BuildMenu() const override;

private:
    struct S_Page
    {
        std::string html;
        C_StringU folder;
    };
    void ShowPage(const S_Page& page);
    bool OpenFile(std::u16string path);

    std::vector<S_Page> mFormerPages;
};

} // namespace client
