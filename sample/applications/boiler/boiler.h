// The pressure of a boiler, on a gauge that is a component with a window: both the server and the user can turn it. The
// report of the shift is a document that opens in the word processor of the client's machine; what the user saves there
// comes back to the server.
#pragma once

#include "sample/commands.h"
#include "sample/events.h"

#include <string>

namespace sample {

class Boiler
{
public:
    // The library is expected beside the server's program, unless another path is given.
    explicit Boiler(std::string gaugeLibrary = FindComponent("gauge"));

    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);

    static std::string FindComponent(const std::string& name);
    double GetPressure() const { return mPressure; }
    const std::string& GetReport() const { return mReport; }

private:
    void Turn(double pressure, Commands& commands);
    void OpenReport(Commands& commands);

    const std::string mGaugeLibrary;
    double mPressure = 40;
    std::string mReport;
    int32_t mDocument = 0; // the object in which the report is open; 0 for none
    int32_t mLastDocument;
};

} // namespace sample
