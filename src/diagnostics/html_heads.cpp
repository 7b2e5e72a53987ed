/*
 * Builds the beginnings of the two HTML reports and holds the explanation of problem 1. Each head
 * opens the body, a container and a table with its column titles and leaves them open, because
 * html_trace.cpp appends the rows behind them one by one. The class names and the order of the
 * columns must therefore match the cells written there. The event head is the same on each call,
 * while the request head contains the local time.
 */
#include "diagnostics/html_heads.h"

#include "base/client.h"

#include "platform/system/clock.h"
#include "platform/system/text.h"

namespace client {

namespace {

// Both arguments go into the page unescaped, so they must already be valid there. The std::string
// at the front is needed because two plain character pointers cannot be added.
std::string Head(const char* title, const char* styles)
{
    return std::string("<!DOCTYPE html PUBLIC \"-//W3C//DTD XHTML 1.0 Strict//EN\" "
                       "\"http://www.w3.org/TR/xhtml1/DTD/xhtml1-strict.dtd\">"
                       "<html xmlns=\"http://www.w3.org/1999/xhtml\"><head>"
                       "<meta http-equiv=\"Content-Type\" content=\"text/html; charset=iso-8859-1\"/><title>") +
           title + "</title><style type=\"text/css\"><!--" + styles +
           "--></style></head><body><div class=\"container\">\r\n";
}

// The cell names that end in "a" are for the rows about problem 1, the other cell names for the
// ordinary event rows.
constexpr char kEventStyles[] =
    "body{color:#000000;background:#FFF9E9;margin:0}"
    ".usr{font-size:8.5pt;color:#00137F;font-family:Courier;border-width:0}"
    ".container{padding:15px;margin-left:auto;margin-right:auto;text-align:center;overflow:auto}"
    ".cell1,.cell1a,.cell2,.cell2a{text-align:right;font-size:8.5pt;color:#434343;font-family:Courier;border-width:0}"
    ".cell3{text-align:left;font-size:8.5pt;color:#434343;font-family:Courier;border-width:0}"
    ".cell3a{text-align:left;color:#535353}";

// The classes c0 to c6 follow the cells from left to right. There are eight cells for seven names,
// because the request id and the command share c4.
constexpr char kRequestStyles[] = "body{color:#000000;background:#FFF9E9;margin:0;font-family:Courier;font-size:8.5pt}"
                                  "td,th{white-space:nowrap;padding-left:8px;padding-right:8px}"
                                  ".c0{color:#b0b0b0}"
                                  ".c1,.c3{text-align:right;background:#FFFDF4}"
                                  ".c2{text-align:right}"
                                  ".c4{text-align:left}"
                                  ".c5,.c6{text-align:left;background:#FFFDF4}"
                                  ".container{padding:25px;margin:auto;text-align:center;overflow:auto}";

} // namespace

std::string GetEventReportHead()
{
    // Five titles for the five cells of a row: the colour, the time, the id, an empty cell and the
    // message.
    return Head("MPF Trace File", kEventStyles) +
           "<br> <font color=\"maroon\">Warning: Logging may impact program flow. Pastel-colors do not reflect any "
           "error "
           "condition.</font><br><br>"
           "<table border=\"0\" style=\"border-collapse: collapse;\"><colgroup><col width=\"10\"> <col "
           "width=\"55\"><col "
           "width=\"50\"><col width=\"20\"><col></colgroup><thead><tr><th></th><th align=\"right\">Time</th><th "
           "align=\"right\">MID</th><th></th><th align=\"center\">Message</th></tr></thead>";
}

std::string GetRequestReportHead()
{
    // The time is read here, so the head has to be built at the moment when logging starts.
    SYSTEMTIME now;
    GetLocalTime(&now);
    // The second title is empty; below it, the rows show the milliseconds since the first request.
    return Head("MPF Request File", kRequestStyles) +
           "<br> <font color=\"maroon\">Warning: Logging may impact program flow.<br>Logging startet: " +
           Format("%02i.%02i.%04i %02i:%02i:%02i,%03d", now.wDay, now.wMonth, now.wYear, now.wHour, now.wMinute,
                  now.wSecond, now.wMilliseconds) +
           "</font><br><br>"
           "<table overflow=\"auto\" border=\"0\" style=\"border-collapse: collapse;\"><colgroup><col><col "
           "align=\"right\"><col><col><col><col><col></colgroup><thead><TR><TH>EndTime</TH><TH></TH><TH>Duration</"
           "TH><TH "
           "align=\"center\">MPFID</TH><TH>RequestID</TH><TH>Description</TH><TH>Request</TH><TH>Result</TH></TR></"
           "thead>";
}

// A macro, because only literals can be joined by writing them side by side.
#define MARGIN "&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;"
// Problem1 is the target of the links from WriteHtmlProblemLinks, so the two must change together.
// The extern declaration in the header gives this constant external linkage, which a const at
// namespace scope would not have otherwise.
const char* const kProblemDescription =
    "<a name=\"Problem1\">Description of problem 1:</a><br><font color=\"maroon\">" MARGIN
    "PROBLEM: MPFProcess needs to send data to it's Mendro, but the communication path ist locked by another "
    "communication.<br>" MARGIN "&nbsp;&nbsp;SOLUTION (1): If the target mendro executes a non MPF loop, consider the "
    "use of ProcessWait inside that "
    "loop.<br>" MARGIN
    "&nbsp;&nbsp;SOLUTION (2): If it's still inside the MPF_TIMEOUT, the Mendro will automatically re-execute this "
    "MPF-Call.<br>" MARGIN "&nbsp;&nbsp;&nbsp;&nbsp;But this will be useless until the TARGET-Process ends it's run or "
    "a MPF waiting function is "
    "executed by the TARGET-Process.<br>" MARGIN "&nbsp;&nbsp;&nbsp;&nbsp;If the TARGET-Process runs an MPF-Call "
    "itself, this MPF waiting function is immanent. (See "
    "manual for details.)<br>"
    "</font>";
#undef MARGIN

} // namespace client
