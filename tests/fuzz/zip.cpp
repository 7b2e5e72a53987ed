// links: base
// Any bytes as a ZIP archive, and as a member packed by each method.
#include "base/packing/zip_methods.h"
#include "base/packing/zip_reader.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    using namespace client;
    C_ZipOutput::s_Limit = 1'000'000;
    C_ZipReader().Open({data, size});
    if (size > 4) {
        const S_ZipMember member{data[0] % 12u, data[1], {data + 4, size - 4}, data[2] * 256u};
        C_ZipOutput output(member.size, size);
        UnpackZipMember(member, output);
    }
    return 0;
}
