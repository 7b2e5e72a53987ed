// Prints documents of rich text and drawings as whoever made them laid them out.
#pragma once

#include "services/printing/print_job.h"

#include "base/text/string_list.h"

namespace client {

// A selected part may be printed alone.
bool PrintRichText(S_PrintJob& job, const C_StringA& rtf, HWND owner, const C_StringA& selection = {});

// A page of HTML as a document, in UTF-8. Nothing is fetched for it.
bool PrintHtml(S_PrintJob& job, const C_StringA& html, HWND owner);

// An enhanced metafile in its own size, on as many pages as it needs.
bool PrintMetafile(S_PrintJob& job, const C_StringA& bytes, HWND owner);

// One PDF file of all of them, rich or plain texts; no bytes when that fails. Pages of the web may have come
// as rich text, too.
C_StringA RtfListToPdf(const C_MultiStringList& documents, bool areWebPages = false);

} // namespace client
