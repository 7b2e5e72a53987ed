// Records what the user does, as a test tool would.
#pragma once

#include "forms/controller.h"
#include "forms/event_recorder.h"

namespace client {

// Attaches itself to a controller for its own lifetime and sets the shared state to recording
// meanwhile, so the controller must outlive it. The base class gathers events in a step, which a
// test takes as text. Holds, blocks and completion do nothing, and values stay readable.
class StepRecorder : public C_EventRecorder
{
public:
    explicit StepRecorder(C_Client__Controller& controller)
        : C_EventRecorder(controller)
    {
        controller.AttachRecorder(this);
        GetRecorderShare().state = RecorderState::E_qTDRecording;
    }
    ~StepRecorder() override
    {
        GetRecorderShare().state = RecorderState::E_qTDOff;
        GetController().AttachRecorder(nullptr);
    }
    std::string TakeEvents()
    {
        // The text is copied before Clear empties the step, so each call returns only the events
        // since the last one.
        const std::string events = mStep.GetEvents().GetText();
        mStep.Clear();
        return events;
    }
    void Hold(StepHold) override {}
    void Release(StepHold) override {}
    void ForgetHold(StepHold) override {}

protected:
    void BeginEventBlock() override {}
    void CompleteStep() override {}
    bool IsFull() const override { return false; }
    bool IsReplayingOtherThanFocus() const override { return false; }
    C_StringU ProtectValue(const C_StringU& value) const override { return value; }
};

} // namespace client
