// The work that the client and Qt do beside each other. Each program implements it with its own windows, on an X server
// of its own.
#pragma once

#include <memory>
#include <string>
#include <vector>

namespace beside_qt {

constexpr int kWidth = 1900, kHeight = 1000;

using Columns = std::vector<std::vector<std::string>>;

class Peer
{
public:
    virtual ~Peer() = default;

    // Returns when the picture has arrived on the X server.
    virtual void Finish() = 0;
    virtual void Close() = 0; // what was shown last

    virtual void ShowForm(int count, int columns) = 0;
    virtual void ChangeTexts(int count, const std::string& begin) = 0; // of the first elements; their number follows
    virtual void AddLabel() = 0;
    virtual void RemoveLabel() = 0;
    virtual void ShowGrowingForm(int count, int columns) = 0; // its elements grow with it
    virtual void Resize(int width, int height) = 0;
    virtual void ShowScrolledForm(int count, int columns) = 0;
    virtual void ScrollBy(int dots) = 0;

    virtual void ReceiveTable(const Columns& texts) = 0; // as a server sends it, before it is read
    virtual void ShowTable() = 0;
    virtual void ScrollPage() = 0;
    virtual void ChangeCell(const std::string& text) = 0; // one that can be seen
    virtual void Sort(int column, bool isDescending) = 0;

    virtual void ShowText(const std::string& text) = 0; // with lines that do not wrap
    virtual void ShowPages(const std::string& html) = 0;
    virtual void Type(char letter) = 0;
    virtual void TurnPage(bool isDown) = 0;
    virtual bool Find(const std::string& text) = 0; // from the beginning, in any case
};

std::unique_ptr<Peer> MakePeer();

} // namespace beside_qt
