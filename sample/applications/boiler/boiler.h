// The pressure of a boiler, on a gauge that is a component with a window: the server turns it, and people do. The
// report of the shift is a document that opens in the word processor of the client's machine; what was saved there
// comes back.
#pragma once

#include "sample/commands.h"
#include "sample/events.h"

#include <string>

namespace sample {

class Boiler
{
public:
    // The gauge comes from a library beside the server's program, or from another place.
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
