// Converts data for other programs, which goes through the clipboard or by dragging: between the platform's clipboard
// formats and MIME types. Registered formats have a MIME type of their own, so that two programs of this platform can
// exchange their bytes unchanged.
#pragma once

#include "platform/display/display.h"
#include "platform/exchange/clipboard.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

namespace platform {

// Returns the types in which other programs can get these formats; the best one comes first.
std::vector<std::string> TypesForOthers(std::span<const UINT> formats);
// `fetch` returns the data of a format and keeps its ownership.
std::string WriteForOthers(const std::string& type, const std::function<HANDLE(UINT format)>& fetch);

// Returns the formats into which the offered data can be converted.
std::vector<UINT> FormatsOf(const DataOffer& offer);
HANDLE ReadFromOthers(const DataOffer& offer, UINT format); // the caller owns the result; 0: there is none

std::u16string ReadClipboardText(UINT format, HANDLE data); // for CF_TEXT or CF_UNICODETEXT

} // namespace platform
