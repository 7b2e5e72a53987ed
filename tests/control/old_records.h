// Writes records like servers of any version.
#pragma once

#include "base/records/archived_values.h"
#include "base/records/buffer.h"
#include "comm/commands.h"

#include <initializer_list>

using client::C_Buffer;
using client::C_FLib__StyleSheet;

inline constexpr int32_t kRootPanel = 101;                           // the root panel of form 100
inline constexpr int32_t kNotSet = static_cast<int32_t>(0xFC000000); // no colour

// Writes the fields that exist in the given protocol, and leaves out all others.
class Writer
{
public:
    // The protocol is fixed for the life of a writer. The order of the calls is the order of the
    // fields in the record, so a field of a newer protocol has to be written at its own place,
    // often in the middle.
    explicit Writer(int32_t protocol)
        : mProtocol(protocol)
    {
    }

    bool Knows(int32_t since) const { return mProtocol >= since; }

    // The values of one call share one "since"; fields that came at different times need calls of
    // their own. With the default 0 they are written for all protocols used here.
    Writer& Int32(std::initializer_list<int32_t> values, int32_t since = 0)
    {
        for (const int32_t value : values) {
            if (mProtocol >= since)
                mBuffer.WriteInt32(value);
        }
        return *this;
    }
    // Takes 32-bit values so that flags, types and bools can stand in the braces without a cast.
    Writer& Int16(std::initializer_list<int32_t> values, int32_t since = 0)
    {
        for (const int32_t value : values) {
            if (mProtocol >= since)
                mBuffer.WriteInt16(value);
        }
        return *this;
    }
    Writer& Int8(int32_t value, int32_t since = 0)
    {
        if (mProtocol >= since)
            mBuffer.WriteInt8(value);
        return *this;
    }
    Writer& Text(const char* text, int32_t since = 0)
    {
        if (mProtocol >= since)
            mBuffer.WriteStringKindA(text);
        return *this;
    }
    Writer& Double(double value, int32_t since = 0)
    {
        if (mProtocol >= since)
            mBuffer.WriteDouble(value);
        return *this;
    }
    Writer& Name(int32_t since) { return Narrow("", since); }
    Writer& Narrow(const char* text, int32_t since = 0)
    {
        if (mProtocol >= since)
            mBuffer.WriteStringA(text);
        return *this;
    }
    // Here the protocol changes the width, not the presence: 614 gets 16 bits, 615 gets 32.
    Writer& Events(int32_t mask) { return mProtocol >= 615 ? Int32({mask}) : Int16({mask}); }
    // Menu and the OldMenu without arguments exclude each other: from 700 on the first writes,
    // before that the second, so calling both in a row yields one menu.
    Writer& Menu() { return mProtocol >= 700 ? Int16({0, 0, 0}) : *this; }
    Writer& OldMenu() { return mProtocol < 700 ? Int32({0}).Int16({0}, 600) : *this; }
    // A menu with one item, which servers sent with its bar before all elements had menus.
    Writer& OldMenu(const char* title, const char* item, int32_t id)
    {
        if (mProtocol >= 700)
            return *this;
        // The title goes first with id 0 and ends in 1, then the item with its own id and 0 at the
        // end. The lowest protocols lack the Int16 of 600 and the second -1 of 196.
        for (const bool isTitle : {true, false}) {
            Int32({1}).Int16({0}, 600).Text(isTitle ? title : item).Text("A tip").Int32({isTitle ? 0 : id, -1});
            Int32({-1}, 196).Int32({0}).Int16({isTitle});
        }
        return *this;
    }
    Writer& StyleSheet(int32_t since = 811) { return Value(C_FLib__StyleSheet(), since); }
    Writer& Wide(const char16_t* text)
    {
        mBuffer.WriteStringU(text);
        return *this;
    }
    Writer& EndRecord()
    {
        mBuffer.EndRecord();
        return *this;
    }
    Writer& Buffer(const Writer& other, int32_t since = 0) // the whole buffer with its length
    {
        if (mProtocol >= since)
            mBuffer.WriteBlob(other.mBuffer);
        return *this;
    }
    // Takes a temporary, so a caller can build the value within the chain of calls.
    Writer& Value(client::C_ArchivObject&& value, int32_t since = 0)
    {
        if (mProtocol >= since)
            value.WriteNested(mBuffer);
        return *this;
    }
    Writer& Shortcuts() { return Int32({0}).Int32({-1}, 230); }

    // The record of a form up to its list of elements.
    Writer& Form(int32_t id, int32_t elements)
    {
        Int32({id, 0}).Events(0).Int32({0x2000, 0, 0, 300, 200});
        Int16({0, 1}).Int32({50, 60, 300, 200, 50, 60, 0, 0}).Text("Order").Menu();
        // From 700 on, Menu has already written its three numbers above; older servers send this
        // one number instead.
        if (mProtocol < 700)
            Int16({client::COM_HasNoMenu});
        Int16({client::COM_HasNoToolbar, 0}).Int32({-1}, 219).Text("").Int32({-1}).Int8(2).Int32({-1}).Int8(0);
        // The last number announces how many Element records follow, so it must match the calls
        // that the caller makes afterwards.
        return Int32({0}).Shortcuts().Int32({0}, 523).Int32({0, elements});
    }

    // The common record of all elements.
    Writer& Element(int32_t id, uint16_t type, int32_t y, int32_t container = kRootPanel, int32_t height = 24)
    {
        // Ends where the fields of the single type begin; the caller appends those right after it,
        // as the type demands.
        Int32({id})
            .Int16({type})
            .Int32({container, id})
            .Int32({7}, 232)
            .Name(542)
            .Int32({10, y, 150, height})
            .Int16({0}, 610);
        Int32({-1, -1, -1}).Int32({kNotSet}, 802).Int32({5}).Events(0).Int8(0).Menu().Text("A tip").Int16({1, -1});
        Int32({-1}).Shortcuts().Name(861).Int32({-1}, 706).Int32({0}, 606);
        return Int32({0}, 193).Int32({0}, 702);
    }
    // The common record of all changes; with -1, all groups of fields follow.
    Writer& Change(int32_t id, int32_t groups)
    {
        Int32({id, groups});
        // Container and menu are written for -1 alone. Other masks get the remaining common fields
        // whatever their bits say, so a mask passed here must include those groups and leave out
        // these two.
        if (groups == -1)
            Int32({kRootPanel}, 901);
        Int32({-1, -1, -1}).Int32({kNotSet}, 802).Int32({5});
        Int32({20, 100, 150, 24}).Int32({20, 100, 150, 24}).Int8(0);
        if (groups == -1)
            Menu().OldMenu();
        Text("Another tip").Int16({1, -1}).Int32({-1}).Shortcuts();
        return Int32({-1, 0}, 706).Int32({0}, 193).Int32({0}, 702);
    }
    int32_t GetProtocol() const { return mProtocol; }
    // Wraps a copy of the fields with their length, and leaves the writer as it was.
    C_Buffer Nested() const
    {
        C_Buffer outer;
        outer.WriteBlob(mBuffer);
        return outer;
    }

private:
    const int32_t mProtocol;
    C_Buffer mBuffer;
};
