#include "platform/system/errors.h"

#include <algorithm>
#include <cerrno>
#include <iterator>

namespace platform {

namespace {

thread_local DWORD tLastError = 0;

struct Translation
{
    int from;
    DWORD to;
};

constexpr Translation kFileErrors[] = {
    {ENOENT, ERROR_FILE_NOT_FOUND},
    {ENOTDIR, ERROR_PATH_NOT_FOUND},
    {ELOOP, ERROR_PATH_NOT_FOUND},
    {ENAMETOOLONG, ERROR_PATH_NOT_FOUND},
    {EACCES, ERROR_ACCESS_DENIED},
    {EPERM, ERROR_ACCESS_DENIED},
    {EROFS, ERROR_ACCESS_DENIED},
    {EISDIR, ERROR_ACCESS_DENIED},
    {EBADF, ERROR_INVALID_HANDLE},
    {ENOMEM, ERROR_NOT_ENOUGH_MEMORY},
    {EMFILE, ERROR_NOT_ENOUGH_MEMORY},
    {ENFILE, ERROR_NOT_ENOUGH_MEMORY},
    {EBUSY, ERROR_SHARING_VIOLATION},
    {ETXTBSY, ERROR_SHARING_VIOLATION},
    {EAGAIN, ERROR_SHARING_VIOLATION},
    {EINVAL, ERROR_INVALID_PARAMETER},
    {ENOSPC, ERROR_DISK_FULL},
    {EDQUOT, ERROR_DISK_FULL},
    {EFBIG, ERROR_DISK_FULL},
    {ENOTEMPTY, ERROR_DIR_NOT_EMPTY},
    {EEXIST, ERROR_ALREADY_EXISTS},
    {ESTALE, ERROR_EXTENDED_ERROR},
    {ENETDOWN, ERROR_EXTENDED_ERROR},
    {ENETUNREACH, ERROR_EXTENDED_ERROR},
    {EHOSTDOWN, ERROR_EXTENDED_ERROR},
    {EHOSTUNREACH, ERROR_EXTENDED_ERROR},
    {EREMOTEIO, ERROR_EXTENDED_ERROR},
};

constexpr Translation kSocketErrors[] = {
    {EACCES, 10013},
    {EINVAL, WSAEINVAL},
    {EMFILE, 10024},
    {EAGAIN, WSAEWOULDBLOCK},
    {EINPROGRESS, WSAEWOULDBLOCK},
    {EALREADY, WSAEWOULDBLOCK},
    {ENOTSOCK, 10038},
    {EPROTONOSUPPORT, WSAEPROTONOSUPPORT},
    {EAFNOSUPPORT, WSAEPROTONOSUPPORT},
    {EADDRINUSE, 10048},
    {EADDRNOTAVAIL, 10049},
    {ENETDOWN, 10050},
    {ENETUNREACH, 10051},
    {ECONNABORTED, 10053},
    {ECONNRESET, WSAECONNRESET},
    {EPIPE, WSAECONNRESET},
    {ENOTCONN, 10057},
    {ETIMEDOUT, WSAETIMEDOUT},
    {ECONNREFUSED, WSAECONNREFUSED},
    {EHOSTUNREACH, 10065},
};

struct Sentence
{
    DWORD error;
    const char16_t* text;
};

constexpr Sentence kSentences[] = {
    {ERROR_FILE_NOT_FOUND, u"The file was not found."},
    {ERROR_PATH_NOT_FOUND, u"The folder was not found."},
    {ERROR_ACCESS_DENIED, u"Access is denied."},
    {ERROR_SHARING_VIOLATION, u"The file is in use by another process."},
    {ERROR_HANDLE_EOF, u"The end of the file has been reached."},
    {ERROR_FILE_EXISTS, u"The file exists."},
    {ERROR_INVALID_PARAMETER, u"A parameter is not valid."},
    {ERROR_MOD_NOT_FOUND, u"The library was not found."},
    {ERROR_PROC_NOT_FOUND, u"The library does not have the function."},
    {ERROR_DIR_NOT_EMPTY, u"The folder is not empty."},
    {ERROR_ALREADY_EXISTS, u"Something of this name exists already."},
    {ERROR_MORE_DATA, u"There is more data than fits."},
    {ERROR_BAD_EXE_FORMAT, u"The file is not a library of this system."},
    {WAIT_TIMEOUT, u"The time for waiting is over."},
    {ERROR_NO_MORE_ITEMS, u"There are no more items."},
    {ERROR_IO_PENDING, u"The operation is still in progress."},
    {ERROR_EXTENDED_ERROR, u"A network error has occurred."},
    {WSAEINVAL, u"An argument is not valid."},
    {WSAEWOULDBLOCK, u"The operation cannot be completed at once."},
    {WSAEPROTONOSUPPORT, u"The protocol is not supported."},
    {WSAECONNRESET, u"The connection was reset by the other side."},
    {WSAETIMEDOUT, u"The other side did not answer in time."},
    {WSAECONNREFUSED, u"The connection was refused."},
    {WSAHOST_NOT_FOUND, u"The host is not known."},
    {ERROR_INTERNET_TIMEOUT, u"The request has timed out."},
    {ERROR_INTERNET_INVALID_URL, u"The address is not valid."},
    {ERROR_INTERNET_UNRECOGNIZED_SCHEME, u"The address names a service that is not supported."},
    {ERROR_INTERNET_NAME_NOT_RESOLVED, u"The server name could not be resolved."},
    {ERROR_INTERNET_OPERATION_CANCELLED, u"The request was given up."},
    {ERROR_INTERNET_CANNOT_CONNECT, u"The attempt to connect to the server failed."},
    {ERROR_INTERNET_CONNECTION_ABORTED, u"The connection with the server has been terminated."},
    {ERROR_INTERNET_FORCE_RETRY, u"The request has to be sent again."},
    {12037, u"The certificate of the server has expired or is not valid yet."},
    {12038, u"The certificate of the server was made for another name."},
    {ERROR_INTERNET_CLIENT_AUTH_CERT_NEEDED, u"The server asks for a client certificate."},
    {ERROR_INTERNET_INVALID_CA, u"The certificate of the server cannot be trusted."},
    {ERROR_HTTP_HEADER_NOT_FOUND, u"The requested header was not found."},
    // Of components
    {0x80004002, u"The component lacks an interface."},
    {0x80020009, u"The component has failed."},
    {0x80040152, u"The class is not registered."},
};

template <size_t N> DWORD Translate(const Translation (&table)[N], int error, DWORD otherwise)
{
    const auto* found = std::ranges::find(table, error, &Translation::from);
    return found == std::end(table) ? otherwise : found->to;
}

} // namespace

DWORD GetLastError()
{
    return tLastError;
}

void SetLastError(DWORD error)
{
    tLastError = error;
}

DWORD ErrorFromErrno(int error)
{
    return error == 0 ? ERROR_SUCCESS : Translate(kFileErrors, error, ERROR_GEN_FAILURE);
}

DWORD SocketErrorFromErrno(int error)
{
    return error == 0 ? ERROR_SUCCESS : Translate(kSocketErrors, error, ERROR_GEN_FAILURE);
}

BOOL Fail(DWORD error)
{
    tLastError = error;
    return FALSE;
}

BOOL FailFromErrno()
{
    return Fail(ErrorFromErrno(errno));
}

std::u16string SystemErrorText(DWORD error)
{
    const auto* found = std::ranges::find(kSentences, error, &Sentence::error);
    return found == std::end(kSentences) ? std::u16string() : found->text;
}

} // namespace platform
