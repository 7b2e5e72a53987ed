// What the client and its helper program say to each other about web pages. Both sides know only this file of each
// other.
//
// A page has a number that the client chooses. Whoever asks puts a ticket on the message, and the answer bears it.
#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace pages {

enum class Say : int32_t {
    // --- The client says ---

    Open = 1, // numbers: width, height; texts: the address that will come, if it is known
    PutInto,  // numbers: a place on the display, in two halves
    Resize,   // numbers: width, height
    Zoom,     // numbers: per cent
    Close,
    Navigate,     // ticket; texts: address
    Show,         // ticket; texts: a document
    RunScript,    // ticket; texts: script. Answer: numbers: whether it ran
    GetVariable,  // ticket; texts: name in quotation marks. Answer: texts: its value
    GetSelection, // ticket. Answer: texts: what the person has selected
    GetPicture,   // ticket. Answer: numbers: width, height; texts: pixels, blue, green, red, alpha premultiplied
    Allow,        // ticket of an AskNavigation; numbers: whether
    CloseDialog,  // ticket of a Dialog; numbers: whether it was confirmed, whether it is the last that the person wants
                  // to see; texts: what was entered
    TakeFocus,    // numbers: 1 at the first element of the page, -1 at the last, 0 where it was
    Mouse,        // numbers: which of MouseStep, x, y, button or turn of the wheel
    Rest,         // an answer to Idle: nobody needs the helper

    // --- The helper says ---

    Answer = 100,
    Refuse,        // texts: why there can be no pages. Then the helper ends
    Warn,          // texts: what whoever started the client should know
    AskNavigation, // ticket; texts: address, name of the frame, what a form posts
    Completed, // ticket of the Navigate or Show from which somebody came there; texts: address, empty when it is not
               // the page's own
    Downloaded,
    Data,        // texts: what the page has for the client
    Dialog,      // ticket; numbers: which of DialogKind, whether it is not the first; texts: message, proposed text,
                 // the page's server
    Pressed,     // numbers: mouse button
    Changed,     // the page looks different; once until its picture is fetched
    OpenOutside, // texts: an address for the person's own browser
    Died,        // the page, not the helper
    Idle,        // there have been no pages for a while
};

enum class DialogKind : int32_t { Message, Question, Text, Leaving };
enum class MouseStep : int32_t { Move, Press, Release, Wheel };

struct Message
{
    Say say = Say::Answer;
    int32_t page = 0;
    int32_t ticket = 0;
    std::array<int32_t, 4> numbers{};
    std::vector<std::string> texts; // UTF-8, or bytes

    const std::string& Text(size_t index = 0) const
    {
        static const std::string none;
        return index < texts.size() ? texts[index] : none;
    }
};

inline std::string Pack(const Message& message)
{
    std::string bytes;
    const auto add = [&](const void* data, size_t size) { bytes.append(static_cast<const char*>(data), size); };
    add(&message.say, sizeof message.say);
    add(&message.page, sizeof message.page);
    add(&message.ticket, sizeof message.ticket);
    add(message.numbers.data(), sizeof message.numbers);
    for (const std::string& text : message.texts) {
        const auto length = static_cast<uint32_t>(text.size());
        add(&length, sizeof length);
        bytes += text;
    }
    return bytes;
}

// None when the bytes are no message.
inline std::optional<Message> Unpack(std::string_view bytes)
{
    const auto take = [&](void* target, size_t size) {
        if (bytes.size() < size)
            return false;
        std::memcpy(target, bytes.data(), size);
        bytes.remove_prefix(size);
        return true;
    };
    std::optional<Message> message(std::in_place);
    if (!take(&message->say, sizeof message->say) || !take(&message->page, sizeof message->page) ||
        !take(&message->ticket, sizeof message->ticket) || !take(message->numbers.data(), sizeof message->numbers))
        return {};
    while (!bytes.empty()) {
        uint32_t length = 0;
        if (!take(&length, sizeof length) || length > bytes.size())
            return {};
        message->texts.emplace_back(bytes.substr(0, length));
        bytes.remove_prefix(length);
    }
    return message;
}

} // namespace pages
