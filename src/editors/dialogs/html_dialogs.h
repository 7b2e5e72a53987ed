// What the editor for pages of the web asks: sizes as pages state them, pictures, links, and names that links lead to.
// Each applies what was chosen as one step that can be undone.
#pragma once

#include "editors/dialogs/dialogs.h"

namespace client {

void ShowHtmlFontSizeDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowHtmlPictureDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowHtmlLinkDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowHtmlLinkEditDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr); // at the caret
void ShowHtmlNameDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);

bool IsHtmlRule(const C_RichTextEngine& engine); // the caret stands on a line across the page
void ShowHtmlRuleDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);

} // namespace client
