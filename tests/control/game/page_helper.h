// Replaces the helper program for web pages. It runs on the client's own thread and clock, so that a game always has
// the same result. The game decides how slow it is, and when it stops answering or ends.
//
// It knows two kinds of pages: documents with two fields and a question that fills the first one, and addresses that
// end with a number and have a link to the next number.
#pragma once

#include "tests/control/game/shared_display.h"

#include "embedding/web/page_program.h"

#include <optional>

namespace game {

class PageHelper
{
public:
    PageHelper(); // also creates a display, so it must exist before the first window
    ~PageHelper();
    PageHelper(const PageHelper&) = delete;
    PageHelper& operator=(const PageHelper&) = delete;

    static std::string MakeDocument(const std::string& first, const std::string& second);
    static std::string MakeAddressPage(int number); // the answer of a server for this address
    static std::string FillingScript(const std::string& first, const std::string& second);

    const SharedDisplay& GetDisplay() const { return *mDisplay; }

    // --- Decisions of the game ---

    void BeSlow(int milliseconds);
    void BeSilent();
    void End();
    void Calm() { BeSlow(0); }

    // --- The user ---

    // Returns false when the input is for the client.
    bool TakeClick(POINT point);
    bool TakeKey(int key, std::u16string_view text, std::initializer_list<int> held);
    // The texts of the fields, each with "|" after it, or the address. Nothing while the page is still changing.
    std::optional<std::string> GetShown(HWND window) const;

private:
    class Program;

    const std::shared_ptr<SharedDisplay> mDisplay;
    Program* mProgram = nullptr; // the program that is running
    uint64_t mSlowness = 0;
    bool mbSilent = false;
};

} // namespace game
