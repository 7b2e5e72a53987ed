// A form with one calendar or graph, whose fields a server fills at random and changes while a user works in it.
//
//     constexpr any::S_Part kParts[] = {{0x10000, [](any::S_Writer& to) { to.Int32(to.chance.UpTo(3)); }}};
//     any::View server(seed, sample::Calendar(any::View::kView, ...), "", kParts);
//     const std::string story = any::Play(seed, server);
#pragma once

#include "tests/any_elements.h"

#include "sample/box_picture.h"
#include "sample/elements/field.h"

namespace any {

// A part of the element's own fields, in the order of its record.
struct S_Part
{
    uint32_t group; // the bit that announces it in updates
    void (*write)(S_Writer& to);
};

// The pictures that the server sends.
inline constexpr int32_t kBox = 1001, kRing = 1002, kDrawing = 1003;

class View
{
public:
    static constexpr int32_t kForm = 100, kRoot = 101, kView = 200, kField = 201, kFirst = 300;

    // `first`: words of any_fields.h for what only the creation record has, before the parts.
    View(uint32_t seed, const sample::Element& view, std::string_view first, std::span<const S_Part> parts)
        : mChance(seed)
        , mView(view)
        , mFirst(first)
        , mParts(parts)
    {
    }
    virtual ~View() = default;

    sample::Commands Start()
    {
        mView.At(10, 10, Pixels(420 + mChance.UpTo(440)), Pixels(300 + mChance.UpTo(190)))
            .Reports({SomeBits(mChance, ~0U, 2)})
            .Own(Fields(~0U, mFirst));
        if (mChance.OneIn(4))
            mView.With({SomeBits(mChance, 0xFFFFF000, 6)});
        sample::Form form(kForm, "Views");
        form.Size(880, 540).Add(sample::MaskEdit(kField, "Lunch").At(10, 510, 100, 20)).Add(mView);
        for (const sample::Element& part : MakeParts(mChance))
            form.Add(part);
        return sample::Commands()
            .Fonts({"Arial 12", "Times 16 B", "Arial 8 I"})
            .Image(kBox, "box", sample::DrawBox(0x80C0F0))
            .Image(kRing, "ring", sample::DrawOutlinedBox(0xC0C0C0, 24, 16))
            .Show(form);
    }

    // What the server sends after each step of the user: often nothing, so that he can go on with what he began.
    sample::Commands Next()
    {
        sample::Commands commands;
        sample::Update update(kForm);
        if (mChance.OneIn(3)) {
            const uint32_t own = mChance.One(mParts).group;
            update.Set(kView, {own, Fields(own, {})});
        } else if (mChance.OneIn(5)) {
            const S_Group& common = mChance.One(kCommon);
            update.Set(kView, {common.group, Fields(0, common.fields)});
        } else if (mChance.OneIn(8)) {
            update.Place(kView, 10, 10, Pixels(200 + mChance.UpTo(660)), Pixels(150 + mChance.UpTo(340)));
        } else if (mChance.OneIn(5)) {
            for (const sample::Element& part : MakeParts(mChance))
                update.Add(part);
        }
        commands.Change(update);
        if (mChance.OneIn(6))
            commands.Ask(client::COM_OOB_WidgetGet, 1, [](C_Buffer& fields) {
                constexpr int32_t kScrollPosition = 113;
                sample::WriteInt32s(fields, {kView, kScrollPosition});
            });
        return commands;
    }

    void Answer(const sample::S_Event& event, sample::Commands& commands)
    {
        if (event.IsMenuRequest())
            commands.Change(sample::Update(event.form).Menu(event.element, SomeMenu(mChance)));
        else if (event.code == client::COM_TooltipTrigger)
            commands.ShowTip(event.element, "A tip of the server");
    }

protected:
    // Other elements that stand in the view.
    virtual std::vector<sample::Element> MakeParts(Chance&) { return {}; }

private:
    static constexpr S_Group kCommon[] = {
        {0x1000, "colour colour colour colour"}, {0x800, "attributes"}, {0x2000, "font country"}, {0x20, "styles"}};

    // Records can be written several times. Each time, their fields must be the same.
    sample::Fields Fields(uint32_t groups, std::string_view words)
    {
        return [=, this, seed = mChance.NextSeed()](C_Buffer& buffer) {
            S_Writer writer{buffer, Chance(seed), kView, mElements, mContainers};
            WriteFields(words, writer);
            for (const S_Part& part : mParts)
                if (part.group & groups)
                    part.write(writer);
        };
    }

    Chance mChance;
    sample::Element mView;
    const std::string_view mFirst;
    const std::span<const S_Part> mParts;
    const std::vector<int32_t> mElements{kView, kField}, mContainers{kRoot};
};

} // namespace any
