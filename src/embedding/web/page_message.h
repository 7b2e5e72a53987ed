// The messages between the client and its helper program for web pages. Both sides share only this file.
//
// Each page has a number that the client chooses. A question has a ticket, and its answer has the same ticket.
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
    // --- From the client ---

    Open = 1, // numbers: width, height; texts: the first address, if it is known
    PutInto,  // numbers: id of the window that contains the page, as two halves
    Resize,   // numbers: width, height
    Zoom,     // numbers: percent
    Close,
    Navigate,     // ticket; texts: address
    Show,         // ticket; texts: a document
    RunScript,    // ticket; texts: script. Answer: numbers: 1 if it ran
    GetVariable,  // ticket; texts: name in quotation marks. Answer: texts: its value
    GetSelection, // ticket. Answer: texts: the text that the user has selected
    GetPicture,   // ticket. Answer: numbers: width, height; texts: pixels as blue, green, red, alpha (premultiplied)
    Allow,        // ticket of an AskNavigation; numbers: 1 if the page may go there
    CloseDialog,  // ticket of a Dialog; numbers: 1 if confirmed, 1 if the user wants no more; texts: input, password
    TakeFocus,    // numbers: 1: first element of the page, -1: last element, 0: unchanged
    Mouse,        // numbers: a MouseStep, x, y, button or turn of the wheel

    // --- From the helper ---

    Answer = 100,
    Refuse,        // texts: why there can be no pages; the helper ends afterwards
    Warn,          // texts: a warning for the error output
    AskNavigation, // ticket; texts: address, name of the frame, what a form posts
    Completed,     // ticket of the last Navigate or Show before it; texts: address of the page
    Downloaded,
    Data,        // texts: a text that the page sends to the client
    Dialog,      // ticket; numbers: a DialogKind, 0 for the page's first; texts: message, default input, server
    Pressed,     // numbers: mouse button
    Changed,     // the page looks different; sent once until its picture is requested
    OpenOutside, // texts: an address for the user's own browser
    Crashed,     // the page's process has ended, not the helper
};

enum class DialogKind : int32_t { Message, Question, Text, Leaving, Login };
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

// Nothing when the bytes are no message.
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
