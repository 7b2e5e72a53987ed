// Private to this folder: libcurl, which brings two dozen other libraries along. It is loaded with the first web
// request or mail, so a client that makes none starts without them.
#pragma once

#include "platform/system/loaded_library.h"

#include <curl/curl.h>

namespace platform {

// The members carry the names of libcurl's functions without "curl_" and take their types from its
// header, so nothing has to be linked. The base class loads the library before the first member
// looks up its function.
class CurlLibrary : public LoadedLibrary
{
public:
    CurlLibrary()
        : LoadedLibrary("libcurl.so.4")
    {
    }

    decltype(&curl_easy_cleanup) const easy_cleanup = Find("curl_easy_cleanup");
    decltype(&curl_easy_getinfo) const easy_getinfo = Find("curl_easy_getinfo");
    decltype(&curl_easy_init) const easy_init = Find("curl_easy_init");
    decltype(&curl_easy_perform) const easy_perform = Find("curl_easy_perform");
    decltype(&curl_easy_reset) const easy_reset = Find("curl_easy_reset");
    // Takes variable arguments, and a call through this pointer bypasses the type checks of curl's
    // header macros. Numbers must therefore be passed exactly as the option expects, as long or
    // curl_off_t; a plain int would be read wrongly.
    decltype(&curl_easy_setopt) const easy_setopt = Find("curl_easy_setopt");
    decltype(&curl_free) const free = Find("curl_free");
    decltype(&curl_global_init) const global_init = Find("curl_global_init");
    decltype(&curl_multi_add_handle) const multi_add_handle = Find("curl_multi_add_handle");
    decltype(&curl_multi_cleanup) const multi_cleanup = Find("curl_multi_cleanup");
    decltype(&curl_multi_info_read) const multi_info_read = Find("curl_multi_info_read");
    decltype(&curl_multi_init) const multi_init = Find("curl_multi_init");
    decltype(&curl_multi_perform) const multi_perform = Find("curl_multi_perform");
    decltype(&curl_multi_remove_handle) const multi_remove_handle = Find("curl_multi_remove_handle");
    decltype(&curl_multi_setopt) const multi_setopt = Find("curl_multi_setopt");
    decltype(&curl_multi_socket_action) const multi_socket_action = Find("curl_multi_socket_action");
    decltype(&curl_share_init) const share_init = Find("curl_share_init");
    decltype(&curl_share_setopt) const share_setopt = Find("curl_share_setopt");
    decltype(&curl_slist_append) const slist_append = Find("curl_slist_append");
    decltype(&curl_slist_free_all) const slist_free_all = Find("curl_slist_free_all");
    decltype(&curl_url) const url = Find("curl_url");
    decltype(&curl_url_cleanup) const url_cleanup = Find("curl_url_cleanup");
    decltype(&curl_url_get) const url_get = Find("curl_url_get");
    decltype(&curl_url_set) const url_set = Find("curl_url_set");
};

// Check IsThere() before calling any member.
inline const CurlLibrary& Curl()
{
    static const CurlLibrary library;
    // Being static, this runs once, after the library was loaded and before any caller receives
    // it, even with several threads. If the library is missing, its function must not be called,
    // so a failure code stands in for the result.
    static const CURLcode ready = library.IsThere() ? library.global_init(CURL_GLOBAL_ALL) : CURLE_FAILED_INIT;
    (void)ready;
    return library;
}

} // namespace platform
