// A library that is loaded only when it is needed, so that a program that never needs it starts without it.
//
//     class Zip : public LoadedLibrary
//     {
//     public:
//         Zip() : LoadedLibrary("libzip.so.4") {}
//         decltype(&zip_open) const open = Find("zip_open");
//     };
#pragma once

#include <dlfcn.h>

namespace platform {

class LoadedLibrary
{
public:
    // False if the library was not found. Its functions must not be called then.
    bool IsThere() const { return mLibrary != nullptr; }

protected:
    explicit LoadedLibrary(const char* name)
        : mLibrary(dlopen(name, RTLD_NOW))
    {
    }

    struct Symbol
    {
        void* address;
        template <class Function> operator Function*() const { return reinterpret_cast<Function*>(address); }
    };
    Symbol Find(const char* name) const { return {mLibrary ? dlsym(mLibrary, name) : nullptr}; }

private:
    void* const mLibrary;
};

} // namespace platform
