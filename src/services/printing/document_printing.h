// Prints rich text, HTML and drawings in their own layout.
#pragma once

#include "services/printing/print_job.h"

#include "base/text/string_list.h"

namespace client {

// `selection` is the selected part, which the user may print alone.
bool PrintRichText(S_PrintJob& job, const C_StringA& rtf, HWND owner, const C_StringA& selection = {});

// Prints a page of HTML in UTF-8 as a document. Nothing that it refers to is loaded.
bool PrintHtml(S_PrintJob& job, const C_StringA& html, HWND owner);

// Prints an enhanced metafile in its own size, on as many pages as it needs.
bool PrintMetafile(S_PrintJob& job, const C_StringA& bytes, HWND owner);

// Makes one PDF file of all documents, which are rich texts, HTML or plain texts; returns no bytes when that fails. Web
// pages may also come as rich text, which `areWebPages` tells.
C_StringA RtfListToPdf(const C_MultiStringList& documents, bool areWebPages = false);

} // namespace client
