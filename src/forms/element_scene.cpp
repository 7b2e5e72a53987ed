// Writes a page that shows the elements of a form as boxes: the deeper in the tree, the higher the box.

#include "forms/element_description.h"
#include "forms/panel_base.h"

#include "base/process/registry_access.h"
#include "base/text/base64.h"
#include "comm/commands.h"
#include "graphics/drawing/snapshot.h"

#include <algorithm>

namespace client {

namespace {

// Builds an X3D page in which a form can be looked at as a stack of boxes. WriteX3DPage joins a
// fixed head, the boxes from Scene, a viewpoint and a fixed tail, in this order, since the head
// opens the scene and the tail closes it. Scene walks the element tree from the root and writes a
// box with a picture of the window and the element's data in attributes. The script in the tail
// reads these attributes when a box is clicked, so both sides must use the same names.
constexpr double kLevelDepth = 0.3;

CRect ScreenRectOf(const C_Client__Element& element)
{
    CRect rect;
    GetWindowRect(element.GetHwnd(), &rect);
    return rect;
}

// The result is UTF-8 because the page head declares that character set.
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
    // The search goes on at the same place, as the hyphen there is now followed by a space.
    // "a---b" becomes "a- -b", and the length stays the same.
    std::string plain(text.GetView());
    for (size_t at = plain.find("--"); at != std::string::npos; at = plain.find("--", at))
        plain[at + 1] = ' ';
    return C_StringA(std::string_view(plain));
}

// Returns an empty text if there is no bitmap or the PNG cannot be written; the box is then
// written with an image that has no data.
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

// A reference line goes across the whole form.
CRect GetLineRect(const C_Client__Element& line, const CRect& form)
{
    constexpr int32_t kBeyond = 100;
    // The layout's edges are already relative to the form, so AddBox does not shift this
    // rectangle. In a form of 800 by 600, a vertical line at 200 gives 200, -100, 201, 700.
    const S_ElementLayout& layout = line.GetLayout();
    if (line.GetStyle(false) & kVerticalLayout)
        return {layout.border[kLeft], -kBeyond, layout.border[kLeft] + 1, form.Height() + kBeyond};
    return {-kBeyond, layout.border[kTop], form.Width() + kBeyond, layout.border[kTop] + 1};
}

// The constructor does the whole walk, so text is complete as soon as the object exists. mOrigin
// is set before the walk because the boxes are placed relative to it.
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
        // Reference lines may have no window, so the window's own visibility counts only where
        // there is one.
        const bool isSeen = element.IsVisibleChain() && (!window || IsWindowVisible(window));
        const bool isBox = !element.Is(kColumn) && element.GetTypeCode() != COM_CreateGroupBox;
        if (isSeen && isBox && (window || isLine))
            AddBox(element, isLine);
        // Children are visited even if their container gets no box, for example because it has no
        // window of its own.
        if (const C_Client__PanelBase* panel = element.AsPanel()) {
            for (const C_Client__Element* child : panel->GetChildren())
                Add(*child);
        }
    }

    void AddBox(const C_Client__Element& element, bool isLine)
    {
        // A COLORREF has red in its lowest byte, so this is red 0xFF, green 0xEF and blue 0x66,
        // written below as 1.00 0.94 0.40.
        constexpr COLORREF kLineColour = 0x66EFFF;
        CRect rect = isLine ? GetLineRect(element, mOrigin) : ScreenRectOf(element);
        // Window rectangles are in screen coordinates; this makes them relative to the root's
        // corner.
        if (!isLine)
            rect.OffsetRect(-mOrigin.left, -mOrigin.top);
        // Combo boxes with a sub-form look like fields.
        const ColourClass colours =
            element.GetTypeCode() == COM_CreateSubmaskeCombobox ? kEditorColours : kGenericColours;
        const COLORREF colour = isLine ? kLineColour : element.GetStateBackColor(colours);
        const C_Client__Element* parent = element.GetParentElement();
        C_StringA name = element.GetNameA();
        // The comment gets the name as it is, even if empty. The substitute name is made
        // afterwards and only goes into the attribute.
        text.AppendFormat("\n<!--%d: '%s'-->", element.GetId(), EscapeAttribute(ForComment(name)).GetText());
        if (name.IsEmpty())
            name.Format("Unnamed element %d", element.GetId());
        // X3D places a box by its centre and counts y upwards. A rectangle at left 100, top 40, 80
        // wide and 20 high gets 140.00 -50.00, and at tree level 2 the height is (2 + 10) * 0.3 =
        // 3.60.
        text.AppendFormat("<Transform translation=\"%.2f %.2f %.2f\"><Shape><Appearance>",
                          rect.left + rect.Width() / 2.0, -(rect.top + rect.Height() / 2.0),
                          (GetTreeLevel(element) + 10) * kLevelDepth);
        text.AppendFormat("<Material diffuseColor=\"%.2f %.2f %.2f\"></Material>", GetRValue(colour) / 255.0,
                          GetGValue(colour) / 255.0, GetBValue(colour) / 255.0);
        if (!isLine) {
            text += "<ImageTexture url=\"data:image/png;base64,";
            text += GetPicture(element.GetHwnd());
            text += "\"></ImageTexture>";
        }
        // The list also has children without a box. The script looks up the id and does nothing if
        // it is not on the page, which also covers the empty part after the last semicolon.
        C_StringA children;
        if (const C_Client__PanelBase* panel = element.AsPanel()) {
            for (const C_Client__Element* child : panel->GetChildren())
                children.AppendFormat("e%d;", child->GetId());
        }
        // A line is 0.2 thicker than a box, so its front is 0.1 ahead of boxes at its own level,
        // but still behind boxes one level deeper, which are 0.3 higher.
        text.AppendFormat("</Appearance><Box size=\"%.2f %.2f %.2f\" onclick=\"DumpGeometry(this);\" id=\"e%d\"",
                          static_cast<double>(rect.Width()), static_cast<double>(rect.Height()), isLine ? 10.2 : 10.0,
                          element.GetId());
        // Values are escaped here, so callers must pass plain text.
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
        // The script puts "e" before this number to find the parent's box. With -1 it finds none,
        // and the selection stays.
        text.AppendFormat(" qrnpanelid=\"%d\"", parent ? parent->GetId() : -1);
        attribute("qrnchildid", children);
        text += "></Box></Shape></Transform>";
    }

    const CRect mOrigin;
    int32_t mCounter = 0;
};

// Three bars mark the axes: red for x, green for y, blue for z. The half-transparent selection box
// waits far behind the scene until a box is clicked.
constexpr char kPageHead[] =
    R"(<!DOCTYPE html PUBLIC "-//W3C//DTD XHTML 1.0 Strict//EN" "http://www.w3.org/TR/xhtml1/DTD/xhtml1-strict.dtd">
<html xmlns="http://www.w3.org/1999/xhtml">
<head>
<meta http-equiv="X-UA-Compatible" content="IE=edge"/>
<meta http-equiv="X-UA-Compatible" content="chrome=1"/>
<meta http-equiv="Content-Type" content="text/html;charset=utf-8"/>
<title></title>
<link rel="stylesheet" type="text/css" href="@/x3dom.css"/>
<script type="text/javascript">var gstrSelectedEID = 0;</script>
<style type="text/css">input[type=button] { padding: 2px 12px 2px 12px; border:1px solid black; border-radius: 3px; }</style>
</head>
<body>
<X3D id="boxes" showStat="false" showLog="false" style="position:absolute; left:25px; top:25px; width:1024px; height:768px;">
<scene>
<Shape><Appearance><Material diffuseColor="1 0 0"></Material></Appearance><Box size="2100 1 1"></Box></Shape>
<Shape><Appearance><Material diffuseColor="0 1 0"></Material></Appearance><Box size="1 2100 1"></Box></Shape>
<Shape><Appearance><Material diffuseColor="0 0 1"></Material></Appearance><Box size="1 1 2100"></Box></Shape>
<Transform id="seltrans" translation="0 0 -10000"><Shape><Appearance><Material diffuseColor="1 0 0" transparency="0.6"></Material></Appearance><Box id="selbox" size="1 1 1"></Box></Shape></Transform>
)";

// DumpGeometry makes the selection box 15 larger in each direction, so 80 20 10 becomes 95 35 25.
// It reads the position two nodes above the box, so AddBox must keep the nesting of Transform,
// Shape and Box. Sibling steps search the parent's child list for the selected id.
constexpr char kPageTail[] = R"(</scene></X3D>
<div id="log" style="position:absolute; left:1050px; top:25px; display:none;">
<h3 id="lgH1"></h3>
<input type="button" value="Sel: NOVALUE" onclick="SelectNovalue();"/>
<input type="button" value="Sel: Parent" onclick="SelectParent();"/>
<input type="button" value="Sel: First Child" onclick="SelectFirstChild();"/>
<input type="button" value="Sel: Next Sibling" onclick="SelectNextSibling();"/>
<input type="button" value="Sel: Prev Sibling" onclick="SelectPrevSibling();"/>
<pre id="lgInfo"></pre>
</div>
<script type="text/javascript" src="@/x3dom.js"></script>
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

// The script that shows the scene in a browser comes from the internet, or from the address in the user's setting
// "X3DOM", for machines without internet. "@" stands for the address.
C_StringA WithViewer(std::string_view page)
{
    // The address goes into an attribute of the page, so it is escaped like the other values.
    std::string address(EscapeAttribute(RegReadStringValue(kUserSettings, u"X3DOM").ToStringA()).GetView());
    if (address.empty())
        address = "https://www.x3dom.org/release";
    // Only the first "@/" is replaced, so a page part must contain exactly one. The slash is kept
    // from the page, and the address needs none at its end.
    const size_t place = page.find("@/");
    return C_StringA(std::string(page.substr(0, place)) + address + std::string(page.substr(place + 1)));
}

} // namespace

C_StringA WriteX3DPage(const C_Client__Element& element)
{
    const CRect rect = ScreenRectOf(element);
    C_StringA page = WithViewer(kPageHead);
    page += Scene(element).text;
    // The camera looks at the middle of the form from 1.5 times its longer side: for 800 by 600
    // the position is 400 -300 1200. The y value is negative for the same reason as in AddBox.
    page.AppendFormat(
        "<Viewpoint centerOfRotation=\"0 0 0\" position=\"%d %d %d\" orientation=\"0 1 0 0\"></Viewpoint>",
        rect.Width() / 2, -rect.Height() / 2, std::max(rect.Width(), rect.Height()) * 3 / 2);
    page += WithViewer(kPageTail);
    return page;
}

} // namespace client
