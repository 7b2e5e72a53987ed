// What a random server tells long texts: the arguments of each order that they know.
#pragma once

#include "tests/chance.h"

#include "editors/style_list.h"
#include "sample/record.h"

#include <utility>

namespace client {

inline constexpr const char* kTextNames[] = {"Name", "Here",   "one",        "two three",
                                             "",     "NORMAL", "WEB-LAYOUT", "PRINT-LAYOUT"};

// A letter for each argument of the order with this code:
//   n a number   N a list of them      a a name   A a list of them      t a text   T a list of names as texts
//   s a switch   c a colour   z a zoom   g a picture   m a mask of styles   S a list of styles
inline constexpr std::pair<int32_t, const char*> kOrders[] = {
    {4, "nn"},   {5, "n"},    {6, "N"},   {7, "N"},    {15, "t"},  {38, "T"},  {43, "t"},
    {51, "ta"},  {53, "tas"}, {54, "as"}, {55, "aas"}, {57, "s"},  {59, "g"},  {133, "a"},
    {138, "AA"}, {143, "cc"}, {145, "N"}, {146, "N"},  {147, "N"}, {152, "S"}, {158, "nsm"},
    {164, "a"},  {174, "N"},  {175, "N"}, {176, "N"},  {180, "N"}, {187, "a"}, {215, "z"},
};

inline C_RtfStyleLanguage MakeLook(int16_t language, Chance& dice)
{
    C_RtfStyleLanguage look;
    look.language = language;
    look.font.face = C_MultiString(dice.One({u"Arial", u"Courier New", u""}));
    look.font.size = dice.One({0, 8, 20});
    look.font.style = dice.UpTo(0x200);
    for (int32_t flag = 1; flag <= 0x10000; flag *= 2)
        look.paragraphFlags |= dice.OneIn(4) ? flag : 0;
    look.first = dice.One({0, -200, 300});
    look.left = dice.One({0, 400});
    look.right = dice.One({0, 500});
    look.before = dice.One({0, 100});
    look.after = dice.One({0, 150});
    look.lineSpacing = dice.One({0, 50, 400});
    look.spacingMode = dice.UpTo(2);
    return look;
}
// A list of styles, each with its looks in some languages.
inline void WriteStyles(C_Buffer& buffer, Chance& dice)
{
    const C_NestedLevel list(buffer);
    const int32_t count = dice.Between(1, 3);
    buffer.WriteInt32(count);
    for (int32_t i = 0; i < count; ++i) {
        C_RtfStyle style;
        style.name = dice.One({u"Quote", u"Small", u"Title"});
        style.kind = dice.UpTo(2);
        for (const int16_t language : {49, 44, 1})
            if (dice.OneIn(2))
                style.languages.try_emplace(language, MakeLook(language, dice));
        style.WriteNested(buffer);
    }
    buffer.EndRecord();
}
inline void WriteArgument(C_Buffer& buffer, char kind, Chance& dice)
{
    const auto list = [&](char element) {
        const int count = dice.UpTo(4);
        buffer.WriteInt32(count);
        for (int i = 0; i < count; ++i)
            WriteArgument(buffer, element, dice);
    };
    switch (kind) {
    case 'n': buffer.WriteInt32(dice.UpTo(12)); break;
    case 'g': buffer.WriteInt32(dice.OneIn(4) ? 7 : 1); break;
    case 'm': buffer.WriteInt32(static_cast<int32_t>(dice.One({0x80000000, 0x40000u, 0x100u, 0xFFFFFFFF}))); break;
    case 'c': buffer.WriteInt32(dice.One({-1, 0xFF, 0xFF00FF})); break;
    case 'z': buffer.WriteInt32(dice.One({0, -1, 50, 130, 500})); break;
    case 's': buffer.WriteBoolByte(dice.OneIn(2)); break;
    case 'a': buffer.WriteStringA(dice.OneIn(4) ? "1" : dice.Pick(kTextNames)); break;
    case 't':
        sample::WriteText(buffer, dice.Word("new text|{\\rtf1 with {\\b looks}}|<p>a <b>page</b></p>|two|Name"));
        break;
    case 'w': sample::WriteText(buffer, dice.Pick(kTextNames)); break;
    case 'N': list('n'); break;
    case 'A': list('a'); break;
    case 'T': list('w'); break;
    default: WriteStyles(buffer, dice);
    }
}
inline void WriteArguments(C_Buffer& buffer, int32_t order, Chance& dice)
{
    for (const auto& [code, arguments] : kOrders)
        for (const char* kind = arguments; code == order && *kind; ++kind)
            WriteArgument(buffer, *kind, dice);
}

} // namespace client
