// The dialogs of the rich-text editor. Each reads the engine, asks, and applies what was chosen as one step that can be
// undone; "Cancel" changes nothing. While the document is read-only they don't appear.
//
// Lengths are shown in centimetres with the decimal separator of a country: the user's own when none is given.
#pragma once

#include "rich_text/engine.h"

#include "platform/dialog/choices.h"

namespace client {

class C_LaenderCache_Eintrag;
using DialogCountry = const C_LaenderCache_Eintrag*;

// Begins in the folder of the last file. `setting` names the value in the registry that keeps it.
bool AskForFile(FileQuestion& question, const char16_t* setting);

void ShowParagraphDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowTabStopDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowBulletDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowBordersDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowFontDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowStylesDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowDeleteStyleDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
bool HasStylesToDelete(const C_RichTextEngine& engine);

// Asks for paper and margins.
void ShowLayoutDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowColumnsDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);

void ShowInsertTableDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
// Inserts a table into a page of the web.
void ShowInsertPageTableDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowTablePropertiesDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
// Asks for the width of borders, and for margins.
void ShowTableBorderDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);

// Asks for the dictionary for the spelling, unless there is only one.
void ShowLanguageDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
void ShowDateTimeDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
std::optional<size_t> ShowPasteDialog(HWND owner, const std::vector<std::u16string>& forms);
// The dialog stays open while the user works on. `editor` is the editor's window, which must end before the engine
// does.
void ShowGoToDialog(HWND editor, C_RichTextEngine& engine, DialogCountry country = nullptr);
// Changes the object at the caret.
void ShowDrawingObjectDialog(HWND owner, C_RichTextEngine& engine, DialogCountry country = nullptr);
// Returns the place of the picture, text box or shape that is selected or stands beside the caret.
std::optional<TextPlace> FindDrawingObject(const C_RichTextEngine& engine);

} // namespace client
