// The commands by which a server creates objects and uses them. Each gets exactly one answer, even when its object is
// gone.
#include "embedding/com_object.h"
#include "embedding/documents/ole_document.h"
#include "embedding/object_creation.h"
#include "embedding/object_values.h"

#include "base/records/buffer.h"
#include "base/records/since.h"
#include "comm/commands.h"

#include "platform/com/classes.h"

namespace client {

namespace {

struct S_Request
{
    C_ActivexController& controller;
    C_Buffer& reader;
    const int32_t id;
    C_StringU* const trace;
};

// --- Making objects -------------------------------------------------------------------------------------------------

// An element adds itself to the list. One that got no object is deleted at once.
template <class Element, class Create> void MakeElement(S_Request& request, Create create)
{
    auto* element = new Element(request.reader, &request.controller);
    if (element->IsListed())
        create(*element);
    else
        element->RefuseCreation(request.id);
    if (element->IsDestroyed())
        delete element;
}

void AnswerObject(S_Request& request, HRESULT result, C_AXValueBin& object)
{
    C_Buffer answer;
    answer.WriteInt32(result);
    object.Write(answer);
    request.controller.GetConnection().SendOOBReturnBuffer(answer, request.id);
}

void CreateObject(S_Request& request)
{
    const int32_t protocol = request.controller.GetConnection().GetProtocolVersion();
    int32_t idCounter = request.reader.ReadInt32Or(0);
    S_ObjectWish wish{};
    if (protocol >= since::kClassNames) {
        C_StringA name;
        request.reader.ReadStringA(name);
        wish.classId = FindClassId(name);
    } else {
        C_CLSID classId;
        classId.Read(request.reader);
        wish.classId = classId.guid;
    }
    if (protocol >= since::kComponentLibraries)
        request.reader.ReadStringU(wish.library);
    const S_NewObject made = CreateObjectInstance(wish);
    C_FeAXValueBin value(&request.controller);
    if (made.object)
        DispatchToValue(made.object.Get(), made.typeInfo.Get(), value, &request.controller,
                        {.reuses = true, .counter = &idCounter});
    // Without a class id the name of the class is unknown.
    AnswerObject(request, wish.classId == GUID_NULL ? CO_E_CLASSSTRING : made.result, value);
}

void GetRunningObject(S_Request& request)
{
    int32_t idCounter = request.reader.ReadInt32Or(0);
    C_CLSID classId;
    classId.Read(request.reader);
    ComPtr<IUnknown> running;
    HRESULT result = GetActiveObject(classId.guid, nullptr, running.Receive());
    ComPtr<IDispatch> object;
    if (running)
        result = GuardedCall([&] { return running->QueryInterface(IID_IDispatch, object.ReceiveVoid()); });
    C_FeAXValueBin value(&request.controller);
    if (object)
        DispatchToValue(object.Get(), nullptr, value, &request.controller, {.reuses = true, .counter = &idCounter});
    AnswerObject(request, result, value);
}

// --- Commands for missing objects -----------------------------------------------------------------------------------

void AnswerMissing(S_Request& request, uint16_t code)
{
    C_Buffer answer;
    switch (code) {
    case COM_AX_OOB_GetProperty:
    case COM_AX_OOB_CallFunction: {
        C_FeAXValueBin empty(&request.controller);
        return AnswerObject(request, E_POINTER, empty);
    }
    case COM_AX_OOB_SaveData:
        answer.WriteInt16(0);
        answer.WriteInt32(E_POINTER);
        answer.WriteInt32(E_POINTER);
        answer.WriteInt32(0); // size of the data
        break;
    case COM_AX_OOB_IsDirty:
        answer.WriteInt16(0);
        answer.WriteInt32(E_POINTER);
        answer.WriteInt32(E_POINTER);
        answer.WriteInt16(0);
        break;
    default: request.controller.GetConnection().SendOOBReturnLong(E_POINTER, request.id); return;
    }
    request.controller.GetConnection().SendOOBReturnBuffer(answer, request.id);
}

// --- Using objects --------------------------------------------------------------------------------------------------

void DriveObject(S_Request& request, uint16_t code)
{
    const int32_t elementId = request.reader.ReadInt32Or(-1);
    if (request.trace)
        request.trace->AppendFormat(u" for Element with ID:  %d\n", elementId);
    C_Fe_ActiveXElement* element = request.controller.FindObject(elementId);
    auto* document = dynamic_cast<C_Feme_ActiveXElement_OLE*>(element);
    const bool isForDocuments = code == COM_AX_OOB_SaveData || code == COM_AX_OOB_IsDirty;
    if (isForDocuments ? !document : !element) {
        if (request.trace)
            request.trace->AppendFormat(u"Did not find ActiveX element with handle '%d' to CallFunction\n", elementId);
        return AnswerMissing(request, code);
    }
    switch (code) {
    case COM_AX_OOB_Release:
        element->Release();
        request.controller.GetConnection().SendOOBReturnLong(0, request.id);
        if (element->GetServerReferences() == 0)
            element->DeleteUnreferenced();
        break;
    case COM_AX_OOB_GetProperty: element->AXGetProperty(request.reader, request.id, request.trace); break;
    case COM_AX_OOB_SetProperty: element->AXSetProperty(request.reader, request.id, request.trace); break;
    case COM_AX_OOB_CallFunction: element->AXCall(request.reader, request.id, request.trace); break;
    case COM_AX_OOB_SaveData: document->SaveData(request.id); break;
    case COM_AX_OOB_DestroyObject: element->DestroyObject(request.id); break;
    case COM_AX_OOB_IsDirty: document->AnswerIsDirty(request.id); break;
    default: break;
    }
}

} // namespace

void HandleActiveXCommand(C_ActivexController& controller, uint16_t code, C_Buffer& reader, int32_t requestId,
                          C_StringU* trace)
{
    static std::atomic<int32_t> count{0};
    if (trace)
        trace->AppendFormat(u"HandleActiveXCommand: %s  (#%d,  MPFID=%d)\n",
                            GetComCommandName(code).ToStringU().GetText(), ++count,
                            controller.GetConnection().GetMPFId());
    S_Request request{controller, reader, requestId, trace};
    switch (code) {
    case COM_OOB_CreateAX_ActiveX:
        MakeElement<C_Feme_ActiveXElement_AX>(request,
                                              [&](auto& element) { element.CreateObject(reader, requestId, trace); });
        break;
    case COM_OOB_CreateAX_OLE:
        MakeElement<C_Feme_ActiveXElement_OLE>(request, [&](auto& element) { element.CreateOLE(reader, requestId); });
        break;
    case COM_OOB_CreateAX_Record:
        MakeElement<C_Feme_ActiveXElement_Record>(request,
                                                  [&](auto& element) { element.CreateRecord(reader, requestId); });
        break;
    case COM_AX_OOB_CreateObject: CreateObject(request); break;
    case COM_AX_OOB_GetRunningObject: GetRunningObject(request); break;
    case COM_AX_OOB_FinalDestroyObject: {
        controller.GetConnection().SendOOBReturnLong(1, requestId);
        const int32_t elementId = reader.ReadInt32Or(-1);
        if (C_Fe_ActiveXElement* element = controller.FindObject(elementId))
            element->FinalDestroyObject();
        break;
    }
    default: DriveObject(request, code); break;
    }
}

} // namespace client
