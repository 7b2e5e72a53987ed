// Private to this folder: how the objects of controls send their messages.
#pragma once

#include "platform/controls/controls.h"
#include "platform/framework/controls.h"

#include <algorithm>

namespace platform::control_calls {

inline int Ask(const CWnd& control, UINT message, WPARAM wParam = 0, LPARAM lParam = 0)
{
    return static_cast<int>(control.SendMessage(message, wParam, lParam));
}

template <class T> LPARAM At(T* record)
{
    return reinterpret_cast<LPARAM>(record);
}

// Signed numbers that travel in a wParam.
inline WPARAM Number(int value)
{
    return static_cast<WPARAM>(value);
}

inline BOOL Make(CWnd& control, const WCHAR* className, const WCHAR* text, DWORD style, const RECT& rect, CWnd* parent,
                 int id)
{
    RegisterControls();
    return control.CWnd::Create(className, text, style, rect, parent, id);
}

// Reads a text whose length has to be asked first.
inline std::u16string TextOf(const CWnd& control, UINT getLength, UINT getText, int index)
{
    std::u16string text(static_cast<size_t>(std::max(Ask(control, getLength, Number(index)), 0)) + 1, u'\0');
    text.resize(static_cast<size_t>(std::max(Ask(control, getText, Number(index), At(text.data())), 0)));
    return text;
}

} // namespace platform::control_calls
