// Stands in for the program that shows web pages, on the client's own thread and clock: a game goes the same way each
// time it is played. It is as slow as the game wants, keeps silent, or ends.
//
// There are two kinds of pages for it: documents with two fields and a question that fills the first one, and addresses
// that end with a number, with a link to the next one.
#pragma once

#include "tests/control/game/shared_display.h"

#include "embedding/web/page_program.h"

#include <optional>

namespace game {

class PageHelper
{
public:
    PageHelper(); // with a display, before the first window
    ~PageHelper();
    PageHelper(const PageHelper&) = delete;
    PageHelper& operator=(const PageHelper&) = delete;

    static std::string MakeDocument(const std::string& first, const std::string& second);
    static std::string MakeAddressPage(int number); // what a server answers there
    static std::string FillingScript(const std::string& first, const std::string& second);

    const SharedDisplay& GetDisplay() const { return *mDisplay; }

    // --- What the game decides ---

    void BeSlow(int milliseconds);
    void BeSilent();
    void End();
    void Calm() { BeSlow(0); }

    // --- What a person does and sees ---

    // False when it is the client's business.
    bool TakeClick(POINT point);
    bool TakeKey(int key, std::u16string_view text, std::initializer_list<int> held);
    // The fields, each with "|" behind it, or the address; nothing while there is more to come.
    std::optional<std::string> GetShown(HWND window) const;

private:
    class Program;

    const std::shared_ptr<SharedDisplay> mDisplay;
    Program* mProgram = nullptr; // that runs
    uint64_t mSlowness = 0;
    bool mbSilent = false;
};

} // namespace game
