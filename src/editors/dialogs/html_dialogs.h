// The dialogs of the editor for pages of the web: sizes as pages state them, pictures, links, and names to which links
// lead. Each applies what was chosen as one step that can be undone.
#pragma once

#include "editors/dialogs/dialogs.h"

namespace client {

void ShowHtmlFontSizeDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowHtmlPictureDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowHtmlLinkDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
// Changes the link at the caret.
void ShowHtmlLinkEditDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowHtmlNameDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);

bool IsHtmlRule(const C_RichTextEngine& engine); // true if the caret stands on a line across the page
bool IsHtmlLink(const C_RichTextEngine& engine); // the same for a link that the user can change
void ShowHtmlRuleDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);

} // namespace client
