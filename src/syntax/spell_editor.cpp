#include "syntax/spell_editor.h"

#include "syntax/dictionaries.h"

#include "platform/framework/menu.h"
#include "platform/menu/menu.h"
#include "platform/system/code_pages.h"

#include <algorithm>

namespace client {

namespace {

constexpr uintptr_t kMisspelt = 8; // the lines under such words

enum Command : UINT {
    kFirstSuggestion = 0x3F00,
    kFirstLanguage = 0x3F40,
    kSpellingOff = 0x3FFE,
    kAddWord = 0x3FFF,
};
constexpr size_t kMostSuggestions = kFirstLanguage - kFirstSuggestion;
constexpr size_t kMostLanguages = 160;

constexpr bool IsSeparator(char byte)
{
    constexpr std::string_view kSeparators = " .,<>;:-'\"!?()\t\r\n~@#$%^&*+=|\\{}[]/0123456789";
    return byte == '\0' || kSeparators.find(byte) != std::string_view::npos;
}

} // namespace

void C_SpellEditor::SetSpellChecking(bool on, bool byUser)
{
    mIsSpellChecking = on;
    if (on && byUser && !HasSpellChecker())
        ShowNoDictionariesMessage();
    CheckSpelling();
    OnSpellCheckingChanged(on, byUser);
}

void C_SpellEditor::CheckSpelling()
{
    Call(SCI_INDICSETSTYLE, kMisspelt, INDIC_PLAIN);
    Call(SCI_INDICSETFORE, kMisspelt, 0x0000FF);
    CheckRange({0, Call(SCI_GETLENGTH)});
}

void C_SpellEditor::CheckRange(S_EditorRange range)
{
    Call(SCI_SETINDICATORCURRENT, kMisspelt);
    Call(SCI_INDICATORCLEARRANGE, static_cast<uintptr_t>(range.begin), range.end - range.begin);
    if (!mIsSpellChecking || !HasSpellChecker())
        return;
    const auto* bytes = reinterpret_cast<const char*>(Call(SCI_GETCHARACTERPOINTER));
    const std::string text = bytes ? std::string(bytes, static_cast<size_t>(Call(SCI_GETLENGTH))) : std::string();
    const auto end = std::min(static_cast<size_t>(range.end), text.size());
    for (size_t place = static_cast<size_t>(range.begin); place < end;) {
        const size_t begin = place;
        while (place < text.size() && !IsSeparator(text[place]))
            ++place;
        // What stands at the very end may still be on its way.
        const size_t length = place - begin;
        if (length > 1 && place < text.size() &&
            !IsWordCorrect(WideFromUtf8(std::string_view(text).substr(begin, length))))
            Call(SCI_INDICATORFILLRANGE, begin, static_cast<intptr_t>(length));
        ++place;
    }
}

// Lines that were there before keep their marks: those move with the text.
void C_SpellEditor::OnTextModified(const S_EditorNotice& notice)
{
    if (!mIsSpellChecking)
        return;
    const bool isInserted = notice.changes & SC_MOD_INSERTTEXT;
    S_EditorRange range{notice.position, notice.position + (isInserted ? notice.length : 0)};
    if (mUnchecked) {
        const intptr_t shift = isInserted ? notice.length : -notice.length;
        range.begin = std::min(range.begin, mUnchecked->begin);
        range.end = std::max(range.end, mUnchecked->end > notice.position ? mUnchecked->end + shift : mUnchecked->end);
    }
    mUnchecked = range;
}

void C_SpellEditor::OnViewUpdate()
{
    if (!mUnchecked)
        return;
    const S_EditorRange range = *std::exchange(mUnchecked, {});
    const intptr_t length = Call(SCI_GETLENGTH);
    const auto LineOf = [&](intptr_t position) {
        return static_cast<uintptr_t>(
            Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(std::clamp<intptr_t>(position, 0, length))));
    };
    CheckRange({Call(SCI_POSITIONFROMLINE, LineOf(range.begin)), Call(SCI_GETLINEENDPOSITION, LineOf(range.end))});
}

BOOL C_SpellEditor::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    constexpr WPARAM kF7 = VK_F1 + 6;
    if (message == WM_KEYDOWN && wParam == kF7 && OffersSpelling()) {
        SetSpellChecking(!mIsSpellChecking, true);
        return TRUE;
    }
    return C_SyntaxEditor::OnWndMsg(message, wParam, lParam, result);
}

bool C_SpellEditor::ShowSpellMenu(POINT point)
{
    POINT inside = point;
    ScreenToClient(&inside);
    const auto position =
        static_cast<uintptr_t>(Call(SCI_POSITIONFROMPOINT, static_cast<uintptr_t>(inside.x), inside.y));
    if (!mIsSpellChecking || GetKeyState(VK_CONTROL) < 0 ||
        !Call(SCI_INDICATORVALUEAT, kMisspelt, static_cast<intptr_t>(position)))
        return false;
    const S_EditorRange range{Call(SCI_INDICATORSTART, kMisspelt, static_cast<intptr_t>(position)),
                              Call(SCI_INDICATOREND, kMisspelt, static_cast<intptr_t>(position))};
    const auto* bytes = reinterpret_cast<const char*>(Call(SCI_GETCHARACTERPOINTER));
    const std::u16string word = WideFromUtf8({bytes + range.begin, static_cast<size_t>(range.end - range.begin)});

    const bool isGerman = UsesGermanTexts();
    std::vector<std::u16string> suggestions = SuggestWords(word);
    suggestions.resize(std::min(suggestions.size(), kMostSuggestions));
    CMenu menu;
    menu.CreatePopupMenu();
    for (UINT index = 0; index < suggestions.size(); ++index)
        menu.AppendMenu(IsReadOnly() ? MF_GRAYED : MF_ENABLED, kFirstSuggestion + index, suggestions[index].c_str());
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_ENABLED, kAddWord, isGerman ? u"Hinzufügen zum Wörterbuch" : u"Add to Dictionary");
    std::vector<C_StringU> languages = ListDictionaryNames();
    languages.resize(std::min(languages.size(), kMostLanguages));
    if (languages.size() > 1) {
        CMenu choice;
        choice.CreatePopupMenu();
        for (UINT index = 0; index < languages.size(); ++index) {
            const bool isCurrent = languages[index].CompareNoCase(GetDefaultDictionary()) == 0;
            choice.AppendMenu(isCurrent ? MF_CHECKED : MF_ENABLED, kFirstLanguage + index, languages[index].GetText());
        }
        menu.AppendMenu(MF_POPUP, choice.Detach(), isGerman ? u"Sprache wechseln" : u"Change language");
    }
    menu.AppendMenu(MF_ENABLED, kSpellingOff, isGerman ? u"Rechtschreibung aus\tF7" : u"Spellcheck off\tF7");

    const auto chosen = static_cast<UINT>(
        TrackPopupMenu(menu.m_hMenu, TPM_RIGHTBUTTON | TPM_RETURNCMD, point.x, point.y, 0, m_hWnd, nullptr));
    if (chosen == kSpellingOff) {
        SetSpellChecking(false, true);
    } else if (chosen == kAddWord) {
        AddUserWord(word);
        CheckSpelling();
    } else if (chosen >= kFirstLanguage) {
        SetDefaultDictionary(languages[chosen - kFirstLanguage]);
        CheckSpelling();
    } else if (chosen >= kFirstSuggestion) {
        SetSelection(range);
        ReplaceSelectionU(C_StringU(suggestions[chosen - kFirstSuggestion]));
    }
    return true;
}

} // namespace client
