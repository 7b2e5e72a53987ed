#include "forms/element_description.h"

#include "forms/form.h"
#include "forms/layout/reference_line_text.h"
#include "forms/recorded_elements.h"
#include "forms/recorded_step.h"
#include "forms/table_queries.h"

#include "base/packing/digests.h"
#include "base/records/buffer.h"
#include "comm/commands.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/snapshot.h"

#include <algorithm>

namespace client {

namespace {

constexpr const char* kSpacedEdgeNames[] = {"Left     ", "Top      ", "Right    ", "Bottom   "};

int32_t IdOf(const C_Client__Element* element)
{
    return element ? element->GetId() : -1;
}

CRect ScreenRectIfAny(const C_Client__Element& element)
{
    CRect rect{-1, -1, -1, -1};
    if (element.GetHwnd())
        GetWindowRect(element.GetHwnd(), &rect);
    return rect;
}

// Lines with the same indentation.
class Lines
{
public:
    explicit Lines(int32_t indentation)
        : mIndentation(std::string(static_cast<size_t>(indentation), ' ').c_str())
    {
    }
    template <class... Values> void Add(const char* format, Values... values)
    {
        C_StringA line;
        line.Format(format, values...);
        text += mIndentation;
        text += line;
    }

    C_StringA text;

private:
    const C_StringA mIndentation;
};

// --- Plain text -----------------------------------------------------------------------------------------------------

void AddLimits(const C_Client__MskAlignment& anchoring, const S_DumpOptions& options, Lines& lines)
{
    bool isFirst = true;
    for (const Axis axis : {kHorizontal, kVertical}) {
        const int32_t minimum = anchoring.GetMinimum(axis);
        const int32_t maximum = anchoring.GetMaximum(axis);
        if (!(axis == kHorizontal ? options.horizontal : options.vertical) || (minimum == -1 && maximum == -1))
            continue;
        if (std::exchange(isFirst, false))
            lines.Add("      Limitation  :\n");
        lines.Add("         %s   : %6d ... %d\n", axis == kHorizontal ? "Width " : "Height", minimum, maximum);
    }
}

void AddServerRect(const C_Client__Element& element, const S_DumpOptions& options, Lines& lines)
{
    const C_Client__MskAlignment* anchoring = element.GetAnchoring();
    const bool isChanged = element.IsRectChanged();
    lines.Add("      Form editor definition and %s alignment information:\n", anchoring ? "extended" : "legacy");
    uint32_t modes = 0;
    for (const Edge edge : {kLeft, kTop, kRight, kBottom})
        modes = modes << (anchoring ? 8 : 2) | element.GetEdgeMode(edge);
    lines.Add(anchoring ? "         Alignment: %08x\n" : "         Alignment: %02x\n", modes);
    for (const Edge edge : {kLeft, kRight, kTop, kBottom}) {
        if (!(AxisOf(edge) == kHorizontal ? options.horizontal : options.vertical))
            continue;
        const int32_t value = element.GetServerRect()[edge];
        const char* const mode = GetEdgeModeName(element.GetEdgeMode(edge));
        if (!anchoring) {
            lines.Add("         %s: %6d  %s                  \n", kSpacedEdgeNames[edge], value, mode);
            continue;
        }
        const int32_t targetId = anchoring->GetTargetId(edge);
        const C_Client__Controller* controller = element.GetController();
        const C_Client__Element* target = controller ? controller->FindElement(targetId) : nullptr;
        const C_StringA name = target && target->GetForm() == element.GetForm() ? target->GetNameA() : "n/a";
        lines.Add("         %s: %s%6d%s %s  to element %6d     '%s'\n", kSpacedEdgeNames[edge], isChanged ? "[" : " ",
                  value, isChanged ? "]*" : "  ", mode, targetId, name.GetText());
    }
    if (!anchoring)
        return;
    if (isChanged)
        lines.Add("                            * Form editor definition for this element is overwritten by DeskFront "
                  "calculation.\n");
    AddLimits(*anchoring, options, lines);
}

void AddCalculatedRect(const C_Client__Element& element, const S_DumpOptions& options, Lines& lines)
{
    const S_ElementLayout& layout = element.GetLayout();
    const CRect screen = ScreenRectIfAny(element);
    const int32_t window[] = {screen.left, screen.top, screen.right, screen.bottom};
    const bool isVisible = element.IsVisible();
    const char* const note = isVisible ? "" : "(invisible)";
    const auto dependence = [&layout](Edge edge) {
        return !layout.floats[edge]          ? ""
               : AxisOf(edge) == kHorizontal ? "(depends on right parent border)"
                                             : "(depends on bottom parent border)";
    };
    // Names, and the blanks that make them equally long.
    constexpr const char* kNames[][2] = {{"Left", "   "}, {"Top", "    "}, {"Right", "  "}, {"Bottom", " "}};
    constexpr const char* kSizeNames[][2] = {{"Width", "  "}, {"Height", " "}};
    constexpr const char* kNoState = "           ";
    lines.Add("      Last calculated absolute values:         Final WindowRect:\n");
    for (const Axis axis : {kHorizontal, kVertical}) {
        if (!(axis == kHorizontal ? options.horizontal : options.vertical))
            continue;
        for (const Edge edge : {NearEdge(axis), FarEdge(axis)})
            lines.Add("         %s %s%s: %6d         %6d         %s   %s         \n", kNames[edge][0],
                      isVisible && layout.IsDone(edge) ? "(valid)    " : "(not valid)", kNames[edge][1],
                      layout.border[edge], window[edge], note, dependence(edge));
        if (layout.IsAxisDone(axis))
            lines.Add("         %s %s%s: %6d         %6d\n", kSizeNames[axis][0], kNoState, kSizeNames[axis][1],
                      layout.Size(axis), window[FarEdge(axis)] - window[NearEdge(axis)]);
    }
    for (const Axis axis : {kHorizontal, kVertical}) {
        if (isVisible && (axis == kHorizontal ? options.horizontal : options.vertical) && layout.isSizeKnown[axis])
            lines.Add("         Content %s     : %6d         %s   %s         \n",
                      axis == kHorizontal ? "Width " : "Height", layout.contentSize[axis], "",
                      dependence(NearEdge(axis)));
    }
}

void AddTree(const C_Client__Element& element, int32_t counter, Lines& lines)
{
    lines.Add("\nStyles  : %08x      Styles2 : %08x      Styles3 : %08x\n", element.GetStyle(false),
              element.GetStyleWord(), element.GetExStyleWord());
    lines.Add("\nLevel in element tree : %d\n", GetTreeLevel(element));
    if (const HWND window = element.GetHwnd()) {
        int32_t level = 0;
        for (HWND parent = platform::GetParent(window); parent; parent = platform::GetParent(parent))
            ++level;
        lines.Add("Level in HWND tree    : %d\n", level);
        const LONG_PTR style = GetWindowLong(window, GWL_STYLE);
        if (style & (WS_HSCROLL | WS_VSCROLL))
            lines.Add("Scrollbar             : %s%s\n", style & WS_HSCROLL ? "HORZ " : "",
                      style & WS_VSCROLL ? "VERT " : "");
    }
    if (const C_Client__PanelBase* panel = element.AsPanel(); panel && panel->GetChildren().GetCount()) {
        C_StringA ids;
        for (const C_Client__Element* child : panel->GetChildren())
            ids.AppendFormat("%4d ", child->GetId());
        lines.Add("Direct child elements : %d  {%s}\n", panel->GetChildren().GetCount(), ids.GetText());
    }
    if (counter == 1 && element.GetForm()) {
        const int32_t time = element.GetForm()->GetLayoutTime();
        lines.Add("Form layout time      : %d.%03d mSec\n", time / 1000, time % 1000);
    }
}

} // namespace

int32_t GetTreeLevel(const C_Client__Element& element)
{
    int32_t level = 1;
    for (const C_Client__Element* parent = element.GetParentElement(); parent; parent = parent->GetParentElement())
        ++level;
    return level;
}

C_StringA DumpElement(const C_Client__Element& element, const S_DumpOptions& options, int32_t& counter)
{
    if (element.Is(kColumn))
        return {};
    ++counter;
    if (element.Is(kReferenceLine))
        return DumpReferenceLine(element, options.isIndented);
    Lines lines(options.isIndented ? GetTreeLevel(element) : 0);
    const C_Client__Element* parent = element.GetParentElement();
    lines.Add("Element %4d: '%s'     [%s]     [Parent %4d: '%s']\n\n", element.GetId(), element.GetNameA().GetText(),
              GetCommandName(element).GetText(), IdOf(parent), parent ? parent->GetNameA().GetText() : "");
    if (const HWND window = element.GetHwnd())
        lines.Add("      HWND        : %08X     ( = %d)\n", static_cast<uint32_t>(window),
                  static_cast<int32_t>(window));
    else
        lines.Add("      HWND        : WINDOWLESS\n");
    lines.Add("      qtdwgtname  : %s\n", element.GetNameA().GetText());
    if (!element.GetAlternateName().IsEmpty())
        lines.Add("      qtdname     : %s\n", element.GetAlternateName().GetText());
    lines.Add("      qtdid       : %d\n", element.GetTag());
    lines.Add("      qtdindex    : %d\n", parent ? parent->AsPanel()->IndexOfChild(&element) : -1);
    lines.Add("      qtdtype     : %s\n", element.GetTypeName());
    AddServerRect(element, options, lines);
    if (options.calculated)
        AddCalculatedRect(element, options, lines);
    if (options.tree)
        AddTree(element, counter, lines);
    return lines.text;
}

C_StringA DescribeElement(const C_Client__Element& element)
{
    C_StringA text;
    text.Format("'%s',   [ ID: %d,  Parent: %d, HWND: %08X ]", element.GetNameA().GetText(), element.GetId(),
                IdOf(element.GetParentElement()), static_cast<uint32_t>(element.GetHwnd()));
    return text;
}

C_StringA GetNamePath(const C_Client__Element& element)
{
    C_StringA path = element.GetParentElement() ? GetNamePath(*element.GetParentElement()) : C_StringA();
    path += element.GetNameA().IsEmpty() ? C_StringA("?") : element.GetNameA();
    path += "\\";
    return path;
}

// --- XML ------------------------------------------------------------------------------------------------------------

C_StringA GetRecorderPath(const C_Client__Element& element)
{
    C_StringA path;
    path.Format("%d:", element.GetId());
    for (const C_Client__Element* step = &element; step; step = step->GetParentElement()) {
        path.AppendFormat("/%d,%d,%d", step->GetTag(), step->GetId(), step->GetChildIndex());
        if (step->GetTag() != -1)
            continue;
        C_StringA caption = step->GetCaption().ToStringA();
        caption.ReplaceChar('"', '\'');
        path.AppendFormat(",\"%s\"", caption.GetText());
    }
    if (const C_Client__Form* form = element.GetForm())
        path.AppendFormat("/%d,%d,%d", -10, form->GetId(), form->GetChildIndex());
    return path;
}

namespace {

C_StringU JoinColours(const C_Client__Element& element)
{
    C_StringListA texts;
    for (const COLORREF colour :
         {element.GetForegroundAsRead(), element.GetBackgroundAsRead(), element.GetFrameColor()})
        texts.Add(FormatHexIdForRecording(static_cast<int32_t>(colour)));
    const auto isSet = [](COLORREF colour) { return colour != kNoColourWord && colour != kColourNotSet; };
    const auto focus = element.GetFocusColours();
    for (const COLORREF colour : focus) {
        if (std::ranges::any_of(focus, isSet))
            texts.Add(isSet(colour) ? FormatHexIdForRecording(static_cast<int32_t>(colour)) : C_StringA());
    }
    const C_StringA text = texts.JoinA(";");
    return text.GetLength() > 2 ? text.ToStringU() : C_StringU(); // more than separators
}

// The element's place in relation to its form; for a reference line without a window, the place of the line.
C_StringA GetGeometryText(const C_Client__Element& element)
{
    C_StringA text;
    const C_Client__Form* form = element.GetForm();
    if (element.GetHwnd() && form && form->GetFormWindow()) {
        CRect rect = ScreenRectIfAny(element);
        if (const auto* column = dynamic_cast<const I_ColumnPlace*>(&element)) {
            const auto [left, right] = column->GetColumnRange();
            rect = {rect.left + left, rect.top, rect.left + right, rect.bottom};
        }
        if (&element != form) {
            const CRect origin = form->GetFormWindow()->WindowRect();
            rect.OffsetRect(-origin.left, -origin.top);
        }
        text.Format("%d;%d;%d;%d", rect.left, rect.top, rect.right, rect.bottom);
    } else if (element.GetTypeCode() == COM_CreateReferenceLine && element.FindNearestWindow()) {
        const bool isUpright = element.GetStyle(false) & kVerticalLayout;
        const S_ElementLayout& layout = element.GetLayout();
        text.Format("%d;%d;0;0", isUpright ? layout.border[kLeft] : 0, isUpright ? 0 : layout.border[kTop]);
    }
    return text;
}

void WriteXmlGeometry(const C_Client__Element& element, C_XmlString& xml)
{
    xml.WriteElementInt(u"X", element.GetTypeCode());
    xml.WriteElementA(u"N", element.GetNameA());
    xml.WriteElementInt(u"S", static_cast<int32_t>(element.GetStyle(false)), true);
    if (element.GetStyleWord())
        xml.WriteElementInt(u"S2", static_cast<int32_t>(element.GetStyleWord()), true);
    if (element.GetExStyleWord())
        xml.WriteElementInt(u"S3", static_cast<int32_t>(element.GetExStyleWord()), true);
    constexpr uint16_t kNoStyle = 0xFFFF;
    if (element.GetStyleId() != kNoStyle && element.GetController())
        xml.WriteElementU(u"F", element.GetController()->GetFontCache().GetFontText(element.GetStyleId()).GetU());
    C_StringA modes;
    for (const Edge edge : {kLeft, kTop, kRight, kBottom}) {
        if (edge != kLeft)
            modes += ";";
        if (element.GetEdgeMode(edge))
            modes.AppendFormat("%d", element.GetEdgeMode(edge));
    }
    if (modes.GetLength() > 3)
        xml.WriteElementA(u"A", modes);
    const S_ServerRect& place = element.GetServerRect();
    C_StringA rect;
    rect.Format("%d;%d;%d;%d", place[kLeft], place[kTop], place[kRight], place[kBottom]);
    xml.WriteElementA(u"P", rect);
    xml.WriteElementA(u"G", GetGeometryText(element));
    xml.WriteElementU(u"C", JoinColours(element));
}

} // namespace

C_StringA StorePicture(C_Client__Controller& controller, HWND window)
{
    if (!window)
        return {};
    C_Gui__Snapshot snapshot(window, C_Gui__Snapshot::Area::Client);
    C_Gui__SnapshotEle::RenderTree(window, snapshot);
    const C_BitmapValue bitmap = snapshot.ToBitmapValue();
    if (bitmap.IsEmpty())
        return {};
    const C_RawImage& image = *bitmap.GetImage();
    const C_StringA name = ComputeRipemd160Hex(image.GetStride() * image.GetHeight(), image.GetPixels());
    const C_GrafikCacheFolder& folder = controller.GetGraphicTable().GetFolder();
    if (std::vector<uint8_t> png; folder.IsWritable() && !folder.ReadFile(name) && image.WritePng(png))
        folder.WriteFile(name, kOpaque, png);
    return name;
}

namespace {

// The id of the element with the focus. A page of a tab control stands for the whole control.
int32_t GetFocusId(const C_Client__Form& form)
{
    const C_Client__Element* focused = form.GetToldFocusElement();
    if (focused && focused->Is(kTabPage) && focused->GetParentElement())
        focused = focused->GetParentElement();
    return IdOf(focused);
}

// Pages behind the current one are left out.
const C_Client__PanelBase* GetShownContent(const C_Client__Element& element)
{
    const bool isBehind = element.Is(kTabPage) && !(GetWindowLong(element.GetHwnd(), GWL_STYLE) & WS_VISIBLE);
    return isBehind ? nullptr : element.AsPanel();
}

C_StringU GetTitle(const C_Client__Form& form)
{
    const CWnd* window = form.GetFormWindow();
    return window ? C_StringU(std::u16string_view(window->GetWindowText())) : C_StringU();
}

C_StringList GetXmlAttributes(const C_Client__Element& element, bool full)
{
    C_StringList attributes;
    const auto add = [&attributes](const WCHAR* name, const C_StringU& value) {
        attributes.Add(name);
        attributes.Add(value);
    };
    const auto addNumber = [&add](const WCHAR* name, int32_t value) {
        C_StringU text;
        text.Format(u"%d", value);
        add(name, text);
    };
    const auto addText = [&add](const WCHAR* name, const C_StringA& value) {
        if (!value.IsEmpty())
            add(name, value.ToStringU());
    };
    const C_Client__Form* form = element.GetForm();
    const bool isForm = form == &element;
    if (isForm)
        add(u"T", u"Form");
    addText(u"U", GetRecorderPath(element));
    if (isForm)
        add(u"L", GetTitle(*form));
    const C_Client__Controller* controller = element.GetController();
    const auto* recorded = dynamic_cast<const I_RecordedElements*>(controller ? controller->GetRecorder() : nullptr);
    addNumber(u"R", recorded ? recorded->GetRecordedId(element) : -1);
    addNumber(u"H", element.GetId());
    if (isForm) {
        addText(u"G", GetGeometryText(element));
        addNumber(u"F", GetFocusId(*form));
    }
    if (!full)
        return attributes;
    addText(u"SO", element.GetScrollStateString());
    if (const C_Client__PanelBase* panel = GetShownContent(element); panel && recorded)
        addText(u"D", recorded->DescribeChanges(*panel));
    return attributes;
}

} // namespace

std::function<void()> ShowServerValue(HWND window)
{
    C_Client__Element* element = FindElementOfWindow(window);
    S_UnsentValue typed;
    if (!element || !element->SaveRestoreValue(false, typed))
        return {};
    return [element, typed]() mutable { element->SaveRestoreValue(true, typed); };
}

void WriteElementXml(C_Client__Element& element, C_XmlString& xml, bool full)
{
    // An element in a table cell that does not show it now is only named.
    bool isSeen = true;
    full = full && (!IsInTableCell(element, isSeen) || isSeen);
    xml.WriteStartTagWithAttributes(u"FE", GetXmlAttributes(element, full));
    if (full) {
        WriteXmlGeometry(element, xml);
        S_UnsentValue typed;
        const bool wasTyped = element.SaveRestoreValue(false, typed);
        element.WriteXmlContent(xml);
        if (wasTyped)
            element.SaveRestoreValue(true, typed);
    }
    if (const C_Client__Form* form = element.GetForm(); form == &element) {
        xml.WriteElementU(u"L", GetTitle(*form));
        C_Client__PanelBase* root = form->GetRootPanel();
        xml.WriteElementA(u"SSS",
                          full && root ? StorePicture(form->GetOwnerController(), root->GetHwnd()) : C_StringA());
        if (root)
            WriteElementXml(*root, xml, full);
    }
    if (const C_Client__PanelBase* panel = GetShownContent(element)) {
        for (C_Client__Element* child : panel->GetChildren())
            WriteElementXml(*child, xml, full);
    }
    xml.WriteEndTag(u"FE", true);
}

void WriteCaptionXml(const C_Client__Element& element, C_XmlString& xml, const C_StringU& caption, int32_t graphicId)
{
    xml.WriteElementU(u"L", caption);
    C_Buffer content;
    content.WriteStringU(caption);
    if (graphicId != -1)
        content.WriteStringA(element.GetController()->GetGraphicTable().GetGraphicName(graphicId));
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

} // namespace client
