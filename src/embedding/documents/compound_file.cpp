#include "embedding/documents/compound_file.h"

#include "platform/system/loaded_library.h"

#include <gsf/gsf-infile-msole.h>
#include <gsf/gsf-input-memory.h>
#include <gsf/gsf-utils.h>

#include <memory>

namespace client {

namespace {

// Loaded only with the first wrapped document, because the library needs a dozen others.
class GsfLibrary : public LoadedLibrary
{
public:
    GsfLibrary()
        : LoadedLibrary("libgsf-1.so.114")
    {
        if (IsThere())
            init();
    }

    static const GsfLibrary& Get()
    {
        static const GsfLibrary library;
        return library;
    }

    decltype(&gsf_init) const init = Find("gsf_init");
    decltype(&gsf_input_memory_new) const input_memory_new = Find("gsf_input_memory_new");
    decltype(&gsf_infile_msole_new) const infile_msole_new = Find("gsf_infile_msole_new");
    decltype(&gsf_infile_child_by_name) const infile_child_by_name = Find("gsf_infile_child_by_name");
    decltype(&gsf_input_size) const input_size = Find("gsf_input_size");
    decltype(&gsf_input_read) const input_read = Find("gsf_input_read");
    decltype(&g_object_unref) const object_unref = Find("g_object_unref");
};

struct S_Unref
{
    void operator()(void* object) const { GsfLibrary::Get().object_unref(object); }
};
template <class T> using GsfPointer = std::unique_ptr<T, S_Unref>;

} // namespace

bool IsCompoundFile(const C_StringA& bytes)
{
    constexpr std::string_view kSignature = "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1";
    return std::string_view(bytes.GetDataBytes(), static_cast<size_t>(bytes.GetByteLength())).starts_with(kSignature);
}

bool UnwrapDocument(C_StringA& bytes)
{
    const GsfLibrary& gsf = GsfLibrary::Get();
    if (!gsf.IsThere())
        return true; // most compound files are documents themselves
    const auto* data = reinterpret_cast<const guint8*>(bytes.GetDataBytes());
    const GsfPointer<GsfInput> input(gsf.input_memory_new(data, bytes.GetByteLength(), FALSE));
    const GsfPointer<GsfInfile> file(gsf.infile_msole_new(input.get(), nullptr));
    if (!file)
        return false;
    const GsfPointer<GsfInput> package(gsf.infile_child_by_name(file.get(), "Package"));
    if (!package)
        return true;
    const gsf_off_t size = gsf.input_size(package.get());
    if (size <= 0 || size > bytes.GetByteLength())
        return false;
    C_StringA document = C_StringA::Sized(static_cast<int32_t>(size));
    if (!gsf.input_read(package.get(), static_cast<size_t>(size),
                        reinterpret_cast<guint8*>(document.GetBytesForWrite())))
        return false;
    bytes = document;
    return true;
}

} // namespace client
