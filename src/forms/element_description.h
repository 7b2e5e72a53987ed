// Descriptions of elements, for finding faults and for tests from outside: as plain text, as XML, and as a page that
// shows the tree of elements in three dimensions.
#pragma once

#include "forms/element.h"

#include "base/xml/xml_string.h"

namespace client {

struct S_DumpOptions
{
    bool calculated = true; // what the layout found
    bool horizontal = true;
    bool vertical = true;
    bool isIndented = true; // by the level in the tree
    bool tree = true;       // style words, parents and children
};

int32_t GetTreeLevel(const C_Client__Element& element); // 1 for one without a parent
// `counter` counts the elements of one dump. Empty for columns.
C_StringA DumpElement(const C_Client__Element& element, const S_DumpOptions& options, int32_t& counter);
C_StringA DescribeElement(const C_Client__Element& element); // in one line
C_StringA GetNamePath(const C_Client__Element& element);     // "form\panel\field\"

// The path by which a test finds the element again.
C_StringA GetRecorderPath(const C_Client__Element& element);
// Writes an element with all elements in it, of a tab control only those in the current page. `full` adds places,
// colours and content, with the values that the server knows.
void WriteElementXml(C_Client__Element& element, C_XmlString& xml, bool full);

// The content of an element that has a caption and perhaps a picture.
void WriteCaptionXml(const C_Client__Element& element, C_XmlString& xml, const C_StringU& caption, int32_t graphicId);

// Stores a picture of the window with the other graphics. Its name is a checksum, so the same look gives the same name;
// empty: there is no picture.
C_StringA StorePicture(C_Client__Controller& controller, HWND window);

// Shows the server's value in place of an unsent one, while a picture is taken. The result undoes that. See
// SetSnapshotValues.
std::function<void()> ShowServerValue(HWND window);

C_StringA WriteX3DPage(const C_Client__Element& element);

} // namespace client
