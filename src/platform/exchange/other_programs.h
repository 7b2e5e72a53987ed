// What goes to and from other programs, by clipboard or by dragging: formats here, MIME types and their bytes there.
// Formats that programs of this kind have registered themselves travel between two of them as they are.
#pragma once

#include "platform/display/display.h"
#include "platform/exchange/clipboard.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

namespace platform {

// Under which types others can have these formats, the best first.
std::vector<std::string> TypesForOthers(std::span<const UINT> formats);
// `fetch` gives the data of a format; they stay where they are.
std::string WriteForOthers(const std::string& type, const std::function<HANDLE(UINT format)>& fetch);

// What of an offer is of use here.
std::vector<UINT> FormatsOf(const DataOffer& offer);
HANDLE ReadFromOthers(const DataOffer& offer, UINT format); // the caller owns the result; 0 for none

std::u16string ReadClipboardText(UINT format, HANDLE data); // CF_TEXT or CF_UNICODETEXT

} // namespace platform
