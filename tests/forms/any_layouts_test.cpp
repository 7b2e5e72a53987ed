// Places in random trees of panels, elements and reference lines, whose edges follow each other in any way.

#include "tests/any_elements.h"
#include "tests/forms/bare_form.h"

#include "sample/elements/reference_line.h"

namespace any_layouts_test {

using namespace client;

// Lays out random trees of nine elements in a bare form at several sizes and writes down where
// each one ends up. SomeElement draws one element with its container, anchors and content size,
// LayOutSome builds a tree from nine of them and tells their places, and the test joins the
// stories of thirty trees. The seed alone decides a tree, and the ids 200 to 208 come back in
// each.
constexpr int32_t kRoot = 101, kFirst = 200, kCount = 9;

S_Bare SomeElement(Chance& chance, int32_t id, const std::vector<int32_t>& panels)
{
    // The targets are the root and all nine ids, with the element itself and those not yet added,
    // so edges can follow forwards, backwards or in a ring.
    std::vector<int32_t> targets{kRoot};
    for (int32_t other = kFirst; other < kFirst + kCount; ++other)
        targets.push_back(other);
    constexpr sample::Look<sample::Element> kMayBeHidden{0x1}, kLimitsInParts{.exStyle = 0xF0000000};
    constexpr int32_t kShare = 10000; // places that are parts of the container
    sample::Element element(id, COM_CreateLabel);
    // About a quarter become panels, a fifth of the rest (15 in 100) reference lines, and some 60
    // in 100 stay labels.
    if (chance.OneIn(4))
        element = sample::Panel(id);
    else if (chance.OneIn(5))
        element = sample::ReferenceLine(id, {kFirst + chance.UpTo(kCount), kFirst + chance.UpTo(kCount)})
                      .With({any::SomeBits(chance, 0x7000, 2)});
    // Unlike the targets, panels holds just the root and panels already added, so a container is
    // there before its content and nesting can't form a ring.
    element.Anchored(any::SomeAnchoring(chance, targets)).In(chance.One(panels));
    element.At(chance.UpTo(200), chance.UpTo(150), chance.UpTo(150), chance.UpTo(100));
    if (chance.OneIn(5))
        element.At(chance.UpTo(kShare), chance.UpTo(kShare), chance.UpTo(9 * kShare), chance.UpTo(9 * kShare));
    if (chance.OneIn(6))
        element.Without(kMayBeHidden);
    if (chance.OneIn(6))
        element.With(kLimitsInParts);
    const SIZE content{chance.OneIn(2) ? chance.UpTo(120) : 0, chance.UpTo(60)};
    return {element, content};
}

std::string LayOutSome(uint32_t seed, C_DeskFrontController& controller)
{
    Chance chance(seed);
    BareForm& form = *new BareForm(controller, 400, 300);
    std::vector<C_Client__Element*> elements;
    std::vector<int32_t> panels{kRoot};
    for (int32_t id = kFirst; id < kFirst + kCount; ++id) {
        const S_Bare bare = SomeElement(chance, id, panels);
        elements.push_back(&form.Add(bare));
        if (bare.record.GetType() == COM_CreatePanel)
            panels.push_back(id);
    }
    std::ostringstream story;
    // The first size comes back at the end, so the story also shows where elements land after the
    // form has grown and shrunk.
    for (const SIZE size : {SIZE{400, 300}, SIZE{520, 330}, SIZE{250, 180}, SIZE{400, 300}}) {
        form.LayOut(size.cx, size.cy);
        for (const C_Client__Element* element : elements) {
            const S_Rect4 rect = element->GetLayout().GetRect();
            story << element->GetId() << ": " << rect.left << ' ' << rect.top << ' ' << rect.right << ' ' << rect.bottom
                  << '\n';
        }
    }
    // The element pointers lead into the form, so all places are read before it closes.
    form.Close();
    return story.str();
}

class AnyLayouts : public testing::TestWithParam<uint32_t>
{
};

TEST_P(AnyLayouts, GiveTheSamePlacesAsBefore)
{
    const TestStage stage(true);
    RegisterAll();
    TestFrame frame;
    C_DeskFrontController controller(&frame, 0);
    controller.SetProtocolVersion(sample::kProtocol);
    std::string story;
    for (uint32_t seed = 0; seed < 30; ++seed)
        story += LayOutSome(GetParam() * 100 + seed, controller);
    ExpectOutcome("forms/outcomes.txt", "layouts " + std::to_string(GetParam()), story);
}

INSTANTIATE_TEST_SUITE_P(Trees, AnyLayouts, testing::Range(1U, 21U));

} // namespace any_layouts_test
