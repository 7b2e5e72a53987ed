// Simple dialogs that let the user choose a file, a folder, a colour or a font. Each one first calls its hook.
#pragma once

#include "platform/system/types.h"

#include <functional>
#include <string>
#include <vector>

namespace platform {

inline constexpr UINT OFN_OVERWRITEPROMPT = 0x2;
inline constexpr UINT OFN_HIDEREADONLY = 0x4; // has no effect, because the dialog has no such check box
inline constexpr UINT OFN_FILEMUSTEXIST = 0x1000;
inline constexpr UINT OFN_ENABLESIZING = 0x800000;

struct FileQuestion
{
    bool save = false;
    HWND owner = 0;
    std::u16string title;            // empty: "Open" or "Save As"
    std::u16string folder;           // empty: the current folder
    std::u16string path;             // the suggested path; after OK the chosen one, with its folders and backslashes
    std::u16string filter;           // "text|pattern;pattern|text|pattern||"
    int filterIndex = 1;             // counted from 1
    std::u16string defaultExtension; // for names without one
    UINT flags = 0;
};
struct FolderQuestion
{
    HWND owner = 0;
    std::u16string title;
    std::u16string prompt;
    std::u16string path; // the folder with which the dialog begins; after OK the chosen one
};
struct ColorQuestion
{
    HWND owner = 0;
    COLORREF colour = 0;
};
struct FontQuestion
{
    enum Part : unsigned { Face = 1, Style = 2, Size = 4, Underline = 8, StrikeOut = 16, Colour = 32, All = 63 };

    HWND owner = 0;
    LOGFONT font;
    COLORREF colour = 0;
    bool withEffects = false; // colour, underline, strike-out
    unsigned chosen = All;    // after OK: the parts that the user has chosen
};

// These return true for OK. The question then holds the answer.
bool ChooseFile(FileQuestion& question);
bool ChooseFolder(FolderQuestion& question);
bool ChooseColor(ColorQuestion& question);
bool ChooseFont(FontQuestion& question);
void ForgetChosenFolder(); // in which the user last chose a file, and where the next choice begins

enum class Choice { Ask, Accept, Cancel };
struct ChoiceHooks
{
    std::function<Choice(FileQuestion&)> file;
    std::function<Choice(FolderQuestion&)> folder;
    std::function<Choice(ColorQuestion&)> colour;
    std::function<Choice(FontQuestion&)> font;
};
ChoiceHooks SetChoiceHooks(ChoiceHooks hooks); // returns the previous hooks

} // namespace platform
