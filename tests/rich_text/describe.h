// Says in lines of text what a document is, where its parts stand and how it looks, for comparisons with earlier runs.
#pragma once

#include "rich_text/engine.h"

#include <string>

namespace client {

std::string DescribeContent(const C_TextDocument& document); // as it is written in each format
std::string DescribePlaces(C_RichTextEngine& engine);        // of each letter, and what is found at places
// The number chooses the view, the selection and the options with which the document is painted.
std::string DescribePicture(C_RichTextEngine& engine, uint32_t seed);

// A made picture depends on the compression of the system, so only its beginning is kept in a text that holds it.
std::string WithoutMadePictures(const std::string& text);

} // namespace client
