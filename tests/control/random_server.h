// A server that sends random commands, and writes down all that comes of them. Each test has a table of the commands
// that it knows; ExpectOutcome compares the story with that of an earlier run.
#pragma once

#include "tests/chance.h"
#include "tests/client_run.h"
#include "tests/control/asking.h"
#include "tests/outcomes.h"
#include "tests/visits/mixture.h"

#include "base/process/client_settings.h"
#include "base/text/rounding.h"
#include "base/values/date.h"
#include "graphics/gdi/gdi_image.h"
#include "gui/menu_palette.h"

#include "platform/system/system_values.h"
#include "platform/testing/answers.h"

#include <sstream>

namespace client {

// A command with the fields that it can have.
struct S_RandomCommand
{
    int32_t code;
    void (*write)(Chance& chance, C_Buffer& fields);
    bool isQuestion = true;
};

// Ids of elements of the form, of its columns and panels, of the form itself, and of nothing.
inline int32_t AnyElement(Chance& chance)
{
    return chance.OneIn(8) ? chance.One({100, -1, 0, 9999}) : 110 + chance.UpTo(42);
}
inline int32_t AnyNumber(Chance& chance)
{
    return chance.One({0, 1, -1, 2, 3, 7, 16, 30, 100, 255, 500, 1000, 65536, INT32_MAX, INT32_MIN});
}
inline void WriteAnyText(Chance& chance, C_Buffer& buffer, const std::string& text)
{
    if (chance.OneIn(2))
        buffer.WriteStringKindA(text.c_str());
    else
        buffer.WriteMultiString(C_MultiString(sample::Text(text).GetText()));
}

// The settings that a new client has, also for the tests before and after.
class UsualSettings
{
public:
    UsualSettings() { Restore(); }
    ~UsualSettings() { Restore(); }

private:
    static void Restore()
    {
        std::destroy_at(&g_ClientSettings);
        std::construct_at(&g_ClientSettings);
        g_DisabledStyle = {};
        SetMenuPalette({});
        SetSubstituteNow(0, 0);
        SetRoundForDecimals(false);
    }
};

class RandomServer
{
public:
    // The form has most kinds of elements; their ids are from 110 on. Every fifth server is an older one. It has no
    // form, since the library writes only the newest fields.
    explicit RandomServer(uint32_t seed)
        : mChance((platform::SetMonitors({{kScreen, kScreen}}), seed))
        , mMixture(seed)
        , mServer(seed % 5 ? mMixture.Start() : sample::Commands(), {},
                  {.protocol = seed % 5 ? sample::kProtocol : kOlder[seed / 5 % std::size(kOlder)]})
        , mRun(mServer, kScreen.right, kScreen.bottom)
    {
        Screen().Run();
        Hear();
    }

    Chance& GetChance() { return mChance; }
    ClientRun& GetRun() { return mRun; }
    const std::string& GetStory() const { return mStory; }
    void Tell(const std::string& line) { mStory += line + '\n'; }
    void TellScreen()
    {
        const std::vector<uint32_t> pixels = Screen().Pixels();
        Tell("screen " + DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]));
    }

    void Say(int32_t code, const C_Buffer& fields, bool isQuestion = true)
    {
        Tell(std::string(GetComCommandName(code).GetText()) + ' ' + Shown(fields));
        sample::Commands commands;
        if (isQuestion)
            commands.Ask(code, 7, fields);
        else
            commands.Raw(code, fields);
        mServer.Send(std::move(commands));
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        Hear();
    }
    template <class Table> void SayOneOf(const Table& table)
    {
        const S_RandomCommand& command = mChance.One(table);
        C_Buffer fields;
        command.write(mChance, fields);
        Say(command.code, fields, command.isQuestion);
    }
    // What the client has sent since the last time.
    void Hear()
    {
        for (sample::S_Event event; (event = mServer.NextEvent()).code != -1;) {
            std::string values;
            for (const int64_t number : event.numbers)
                values += ' ' + std::to_string(number);
            for (const std::string& text : event.texts)
                values += ' ' + ShownBytes(text);
            Tell("  " + std::string(GetComCommandName(event.code).GetText()) + ' ' + std::to_string(event.element) +
                 values);
        }
    }

private:
    static constexpr RECT kScreen{0, 0, 900, 560};
    static constexpr int32_t kOlder[] = {200, 260, 400, 520, 700, 862, 1000};

    static std::string ShownBytes(const std::string& text)
    {
        constexpr size_t kLongest = 3000; // such as pictures
        if (text.size() > kLongest)
            return std::to_string(text.size()) + " bytes " + DigestOf(text.data(), text.size());
        C_Buffer bytes;
        bytes.WriteBytes(text.data(), static_cast<int64_t>(text.size()));
        return Shown(bytes);
    }

    const UsualSettings mSettings;
    Chance mChance;
    sample::Mixture mMixture;
    sample::Server mServer;
    ClientRun mRun;
    std::string mStory;
};

} // namespace client
