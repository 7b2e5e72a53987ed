// A form without windows, for tests of what can be computed without them. The connection deletes it.
#pragma once

#include "control/controller.h"
#include "forms/element_kinds.h"
#include "forms/panel.h"
#include "forms/windows/frame_form.h"

#include "comm/testing/frame.h"
#include "sample/elements/label.h"
#include "sample/elements/panel.h"
#include "sample/form.h"

namespace client {

// An element's record, and the values that the tests set directly.
struct S_Bare
{
    sample::Element record;
    SIZE content{0, 0}; // the size that the content needs; 0: unknown
    bool wraps = false; // in another width, it needs another height
};

class BareElement : public C_Client__Element
{
public:
    BareElement(C_Buffer& reader, C_Client__Form* form, const S_Bare& bare)
        : C_Client__Element(reader, form, true)
        , mContent(bare.content)
        , mbWraps(bare.wraps)
        , mType(FindElementType(bare.record.GetType()))
    {
        mType.measuresContent = mContent.cx > 0;
        SetType(mType);
    }

    bool UsesGivenSize() const override { return mbWraps; }
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override
    {
        width = mbWraps && asked.givenWidth > 0 ? asked.givenWidth : mContent.cx;
        height = mContent.cx * mContent.cy / std::max(width, 1);
        return true;
    }

private:
    const SIZE mContent;
    const bool mbWraps;
    S_ElementType mType;
};

class BareForm : public C_Fe_Maske
{
public:
    BareForm(C_Client__Controller& controller, int32_t width, int32_t height)
        : C_Fe_Maske(controller)
    {
        SetId(100);
        controller.RegisterForm(this);
        CreateRootPanel(width, height);
    }
    ~BareForm() override
    {
        delete GetPanel();
        ForgetRootPanel();
    }
    void Close()
    {
        C_Client__Controller& controller = GetOwnerController();
        controller.UnregisterForm(this);
        controller.DeleteAllLeftForms();
    }

    C_Client__Element& Add(const S_Bare& bare)
    {
        C_Buffer written;
        bare.record.Write(written, GetId() + 1);
        C_Buffer record = written; // a copy that is read from its beginning
        if (bare.record.GetType() == COM_CreatePanel) {
            auto* panel = new C_Feme_Panel(record, this);
            panel->SetType(FindElementType(COM_CreatePanel));
            return *panel;
        }
        if (bare.record.GetType() == COM_CreateReferenceLine)
            return *CreateFormElement(record, COM_CreateReferenceLine, this);
        return *new BareElement(record, this, bare);
    }

    // Gives the form's content this size and lays it out.
    void LayOut(int32_t width, int32_t height)
    {
        GetPanel()->ResetGeometryCache(false);
        GetPanel()->SetWindowRect({0, 0, width, height}, RectFor::Layout);
        GetPanel()->LayoutChildren(false);
    }
};

} // namespace client
