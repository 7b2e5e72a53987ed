#include "forms/element_description.h"

#include "forms/form.h"

#include "base/base64.h"
#include "comm/commands.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/snapshot.h"

#include <algorithm>

namespace client {

namespace {

constexpr const char* kEdgeNames[] = {"Left     ", "Top      ", "Right    ", "Bottom   "};

int32_t IdOf(const C_Client__Element* element)
{
    return element ? element->GetId() : -1;
}

int32_t LevelOf(const C_Client__Element& element)
{
    int32_t level = 1;
    for (const C_Client__Element* parent = element.GetParentElement(); parent; parent = parent->GetParentElement())
        ++level;
    return level;
}

C_StringA GetCommandName(const C_Client__Element& element)
{
    return element.GetTypeCode() ? GetComCommandName(element.GetTypeCode()) : C_StringA("n/a");
}

CRect ScreenRectOf(const C_Client__Element& element)
{
    CRect rect{-1, -1, -1, -1};
    if (element.GetHwnd())
        GetWindowRect(element.GetHwnd(), &rect);
    return rect;
}

// Lines that all begin alike.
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
            lines.Add("         %s: %6d  %s                  \n", kEdgeNames[edge], value, mode);
            continue;
        }
        const int32_t targetId = anchoring->GetTargetId(edge);
        const C_Client__Controller* controller = element.GetController();
        const C_Client__Element* target = controller ? controller->FindElement(targetId) : nullptr;
        const C_StringA name = target && target->GetForm() == element.GetForm() ? target->GetNameA() : "n/a";
        lines.Add("         %s: %s%6d%s %s  to element %6d     '%s'\n", kEdgeNames[edge], isChanged ? "[" : " ", value,
                  isChanged ? "]*" : "  ", mode, targetId, name.GetText());
    }
    if (!anchoring)
        return;
    if (isChanged)
        lines.Add("                            * Form editor definition for this element is overwritten by DeskFront "
                  "calculation.\n");
    bool isFirst = true;
    for (const Axis axis : {kHorizontal, kVertical}) {
        const int32_t minimum = anchoring->GetMinimum(axis);
        const int32_t maximum = anchoring->GetMaximum(axis);
        if (!(axis == kHorizontal ? options.horizontal : options.vertical) || (minimum == -1 && maximum == -1))
            continue;
        if (std::exchange(isFirst, false))
            lines.Add("      Limitation  :\n");
        lines.Add("         %s   : %6d ... %d\n", axis == kHorizontal ? "Width " : "Height", minimum, maximum);
    }
}

void AddCalculatedRect(const C_Client__Element& element, const S_DumpOptions& options, Lines& lines)
{
    const S_ElementLayout& layout = element.GetLayout();
    const CRect screen = ScreenRectOf(element);
    const int32_t window[] = {screen.left, screen.top, screen.right, screen.bottom};
    const bool isVisible = element.IsVisible();
    const char* const note = isVisible ? "" : "(invisible)";
    const auto dependence = [&layout](Edge edge) {
        return !layout.floats[edge]          ? ""
               : AxisOf(edge) == kHorizontal ? "(depends on right parent border)"
                                             : "(depends on bottom parent border)";
    };
    // Names and what fills them up to the same length.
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
    lines.Add("\nLevel in element tree : %d\n", LevelOf(element));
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

C_StringA DumpElement(const C_Client__Element& element, const S_DumpOptions& options, int32_t& counter)
{
    if (element.Is(kColumn))
        return {};
    ++counter;
    Lines lines(options.isIndented ? LevelOf(element) : 0);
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
    lines.Add("      qtdindex    : %d\n", element.GetChildIndex());
    lines.Add("      qtdtype     : %s\n", GetElementTypeName(element.GetTypeCode()).GetText());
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

C_StringA GetRecorderPath(const C_Client__Element& element, bool withIds, bool withIndexes)
{
    const auto idOf = [withIds](const C_Client__Element& step) { return withIds ? step.GetId() : 0; };
    const auto indexOf = [withIndexes](const C_Client__Element& step) {
        return withIndexes ? step.GetChildIndex() : 0;
    };
    C_StringA path;
    path.Format("%d:", idOf(element));
    for (const C_Client__Element* step = &element; step; step = step->GetParentElement()) {
        path.AppendFormat("/%d,%d,%d", step->GetTag(), idOf(*step), indexOf(*step));
        if (step->GetTag() != -1)
            continue;
        const C_StringU ownCaption = step->GetCaption();
        C_StringA caption = (ownCaption.IsEmpty() ? step->GetLabelText() : ownCaption).ToStringA();
        caption.ReplaceChar('"', '\'');
        path.AppendFormat(",\"%s\"", caption.GetText());
    }
    if (const C_Client__Form* form = element.GetForm())
        path.AppendFormat("/%d,%d,%d", -10, idOf(*form), indexOf(*form));
    return path;
}

namespace {

C_StringU JoinColours(const C_Client__Element& element)
{
    C_StringA text;
    for (const COLORREF colour :
         {element.GetForegroundAsRead(), element.GetBackgroundAsRead(), element.GetFrameColor()}) {
        if (!text.IsEmpty() || colour != element.GetForegroundAsRead())
            text += ";";
        if (colour != kNoColourWord && colour != kColourNotSet)
            text.AppendFormat("%06X", ResolveColorWord(colour, colour, true));
    }
    return text.GetLength() > 2 ? text.ToStringU() : C_StringU();
}

// Where it is seen: in relation to the form; a line without a window by its own place.
C_StringA GetGeometryText(const C_Client__Element& element)
{
    C_StringA text;
    const C_Client__Form* form = element.GetForm();
    if (element.GetHwnd() && form && form->GetFormWindow()) {
        CRect rect = ScreenRectOf(element);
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

void WriteElementXml(const C_Client__Element& element, C_XmlString& xml, bool full)
{
    C_StringList attributes;
    const auto add = [&attributes](const WCHAR* name, const C_StringU& value) {
        attributes.Add(name);
        attributes.Add(value);
    };
    const C_Client__Form* form = element.GetForm();
    const bool isForm = form == &element;
    if (isForm)
        add(u"T", u"Form");
    add(u"U", GetRecorderPath(element).ToStringU());
    add(u"R", u"-1"); // nobody records
    C_StringA id;
    id.Format("%d", element.GetId());
    add(u"H", id.ToStringU());
    xml.WriteStartTagWithAttributes(u"FE", attributes);
    if (full) {
        WriteXmlGeometry(element, xml);
        element.WriteXmlContent(xml);
    }
    if (isForm && form->GetFormWindow())
        xml.WriteElementU(u"L", C_StringU(std::u16string_view(form->GetFormWindow()->GetWindowText())));
    if (isForm && form->GetRootPanel())
        WriteElementXml(*form->GetRootPanel(), xml, full);
    if (const C_Client__PanelBase* panel = element.AsPanel()) {
        for (const C_Client__Element* child : panel->GetChildren())
            WriteElementXml(*child, xml, full);
    }
    xml.WriteEndTag(u"FE", true);
}

// --- The tree in three dimensions -----------------------------------------------------------------------------------

namespace {

constexpr double kLevelDepth = 0.3;

C_StringA EscapeAttribute(const C_StringA& text)
{
    C_StringU escaped = text.ToStringU();
    EscapeXmlAttribute(escaped);
    C_StringA utf8;
    C_StringU::ToUtf8(escaped, utf8);
    return utf8;
}

// Two hyphens would end a comment.
C_StringA ForComment(C_StringA text)
{
    std::string plain(text.GetView());
    for (size_t at = plain.find("--"); at != std::string::npos; at = plain.find("--", at))
        plain[at + 1] = ' ';
    return C_StringA(std::string_view(plain));
}

C_StringA GetPicture(HWND window)
{
    C_Gui__Snapshot snapshot(window, C_Gui__Snapshot::Area::Window);
    C_Gui__SnapshotEle::RenderTree(window, snapshot);
    const C_BitmapValue bitmap = snapshot.ToBitmapValue();
    std::vector<uint8_t> png;
    C_StringA text;
    if (!bitmap.IsEmpty() && bitmap.GetImage()->WritePng(png))
        Base64Encode(static_cast<int32_t>(png.size()), png.data(), text);
    return text;
}

// A line across the whole form.
CRect GetLineRect(const C_Client__Element& line, const CRect& form)
{
    constexpr int32_t kBeyond = 100;
    const S_ElementLayout& layout = line.GetLayout();
    if (line.GetStyle(false) & kVerticalLayout)
        return {layout.border[kLeft], -kBeyond, layout.border[kLeft] + 1, form.Height() + kBeyond};
    return {-kBeyond, layout.border[kTop], form.Width() + kBeyond, layout.border[kTop] + 1};
}

class Scene
{
public:
    explicit Scene(const C_Client__Element& root)
        : mOrigin(ScreenRectOf(root))
    {
        Add(root);
    }
    C_StringA text;

private:
    void Add(const C_Client__Element& element)
    {
        const bool isLine = element.GetTypeCode() == COM_CreateReferenceLine;
        const HWND window = element.GetHwnd();
        const bool isSeen = element.IsVisibleChain() && (!window || IsWindowVisible(window));
        const bool isBox = !element.Is(kColumn) && element.GetTypeCode() != COM_CreateGroupBox;
        if (isSeen && isBox && (window || isLine))
            AddBox(element, isLine);
        if (const C_Client__PanelBase* panel = element.AsPanel()) {
            for (const C_Client__Element* child : panel->GetChildren())
                Add(*child);
        }
    }

    void AddBox(const C_Client__Element& element, bool isLine)
    {
        constexpr COLORREF kLineColour = 0x66EFFF;
        CRect rect = isLine ? GetLineRect(element, mOrigin) : ScreenRectOf(element);
        if (!isLine)
            rect.OffsetRect(-mOrigin.left, -mOrigin.top);
        const COLORREF colour = isLine ? kLineColour : element.GetStateBackColor(kGenericColours);
        const C_Client__Element* parent = element.GetParentElement();
        C_StringA name = element.GetNameA();
        text.AppendFormat("\n<!--%d: '%s'-->", element.GetId(), EscapeAttribute(ForComment(name)).GetText());
        if (name.IsEmpty())
            name.Format("Unnamed element %d", element.GetId());
        text.AppendFormat("<Transform translation=\"%.2f %.2f %.2f\"><Shape><Appearance>",
                          rect.left + rect.Width() / 2.0, -(rect.top + rect.Height() / 2.0),
                          (LevelOf(element) + 10) * kLevelDepth);
        text.AppendFormat("<Material diffuseColor=\"%.2f %.2f %.2f\"></Material>", GetRValue(colour) / 255.0,
                          GetGValue(colour) / 255.0, GetBValue(colour) / 255.0);
        if (!isLine) {
            text += "<ImageTexture url=\"data:image/png;base64,";
            text += GetPicture(element.GetHwnd());
            text += "\"></ImageTexture>";
        }
        C_StringA children;
        if (const C_Client__PanelBase* panel = element.AsPanel()) {
            for (const C_Client__Element* child : panel->GetChildren())
                children.AppendFormat("e%d;", child->GetId());
        }
        text.AppendFormat("</Appearance><Box size=\"%d %d %.2f\" onclick=\"DumpGeometry(this);\" id=\"e%d\"",
                          rect.Width(), rect.Height(), isLine ? 10.2 : 10.0, element.GetId());
        const auto attribute = [this](const char* key, const C_StringA& value) {
            text += " ";
            text += key;
            text += "=\"";
            text += EscapeAttribute(value);
            text += "\"";
        };
        attribute("qrnwgtname", name);
        attribute("qrnwgttext", element.GetLabelText().ToStringA());
        attribute("qrninfo", DumpElement(element, {.isIndented = false}, mCounter));
        text.AppendFormat(" qrnpanelid=\"%d\"", IdOf(parent));
        attribute("qrnchildid", children);
        text += "></Box></Shape></Transform>";
    }

    const CRect mOrigin;
    int32_t mCounter = 0;
};

constexpr char kPageHead[] =
    R"(<!DOCTYPE html PUBLIC "-//W3C//DTD XHTML 1.0 Strict//EN" "http://www.w3.org/TR/xhtml1/DTD/xhtml1-strict.dtd">
<html xmlns="http://www.w3.org/1999/xhtml">
<head>
<meta http-equiv="X-UA-Compatible" content="IE=edge"/>
<meta http-equiv="X-UA-Compatible" content="chrome=1"/>
<meta http-equiv="Content-Type" content="text/html;charset=utf-8"/>
<title></title>
<link rel="stylesheet" type="text/css" href="https://www.x3dom.org/release/x3dom.css"/>
<script type="text/javascript">var gstrSelectedEID = 0;</script>
<style type="text/css">input[type=button] { padding: 2px 12px 2px 12px; border:1px solid black; border-radius: 3px; }</style>
</head>
<body>
<x3d id="boxes" showStat="false" showLog="false" style="position:absolute; left:25px; top:25px; width:1024px; height:768px;">
<scene>
<Shape><Appearance><Material diffuseColor="1 0 0"></Material></Appearance><Box size="2100 1 1"></Box></Shape>
<Shape><Appearance><Material diffuseColor="0 1 0"></Material></Appearance><Box size="1 2100 1"></Box></Shape>
<Shape><Appearance><Material diffuseColor="0 0 1"></Material></Appearance><Box size="1 1 2100"></Box></Shape>
<Transform id="seltrans" translation="0 0 -10000"><Shape><Appearance><Material diffuseColor="1 0 0" transparency="0.6"></Material></Appearance><Box id="selbox" size="1 1 1"></Box></Shape></Transform>
)";

constexpr char kPageTail[] = R"(</scene></x3d>
<div id="log" style="position:absolute; left:1050px; top:25px; display:none;">
<h3 id="lgH1"></h3>
<input type="button" value="Sel: NOVALUE" onclick="SelectNovalue();"/>
<input type="button" value="Sel: Parent" onclick="SelectParent();"/>
<input type="button" value="Sel: First Child" onclick="SelectFirstChild();"/>
<input type="button" value="Sel: Next Sibling" onclick="SelectNextSibling();"/>
<input type="button" value="Sel: Prev Sibling" onclick="SelectPrevSibling();"/>
<pre id="lgInfo"></pre>
</div>
<script type="text/javascript" src="https://www.x3dom.org/release/x3dom.js"></script>
<script type="text/javascript">
//<![CDATA[
function Id(id) { return document.getElementById(id); }
function DumpGeometry(box) {
  gstrSelectedEID = box.id;
  var text = box.getAttribute("qrnwgttext");
  Id("log").style.display = "block";
  Id("lgH1").textContent = "      Name :  " + box.getAttribute("qrnwgtname") + (text ? "      Text :  " + text : "");
  Id("lgInfo").textContent = box.getAttribute("qrninfo");
  var size = box.getAttribute("size").split(" ").map(function (part) { return parseFloat(part) + 15; });
  Id("selbox").setAttribute("size", size.join(" "));
  Id("seltrans").setAttribute("translation", box.parentNode.parentNode.getAttribute("translation"));
}
function Select(id) { if (Id(id)) DumpGeometry(Id(id)); }
function Selected() { return Id(gstrSelectedEID); }
function ChildrenOf(box) { return box ? box.getAttribute("qrnchildid").split(";") : []; }
function SelectNovalue() { gstrSelectedEID = 0; Id("log").style.display = "none"; Id("seltrans").setAttribute("translation", "0 0 -10000"); }
function SelectParent() { if (Selected()) Select("e" + Selected().getAttribute("qrnpanelid")); }
function SelectFirstChild() { Select(ChildrenOf(Selected())[0]); }
function SelectSibling(step) {
  if (!Selected()) return;
  var all = ChildrenOf(Id("e" + Selected().getAttribute("qrnpanelid")));
  Select(all[all.indexOf(gstrSelectedEID) + step]);
}
function SelectNextSibling() { SelectSibling(1); }
function SelectPrevSibling() { SelectSibling(-1); }
//]]>
</script>
</body>
</html>
)";

} // namespace

C_StringA WriteX3DPage(const C_Client__Element& element)
{
    const CRect rect = ScreenRectOf(element);
    C_StringA page = kPageHead;
    page += Scene(element).text;
    page.AppendFormat(
        "<Viewpoint centerOfRotation=\"0 0 0\" position=\"%d %d %d\" orientation=\"0 1 0 0\"></Viewpoint>",
        rect.Width() / 2, -rect.Height() / 2, std::max(rect.Width(), rect.Height()) * 3 / 2);
    page += kPageTail;
    return page;
}

} // namespace client
