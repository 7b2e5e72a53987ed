// Documents in a document. A person opens them in the programs that the desktop has for them, and what is saved there
// comes back.
#pragma once

#include "rich_text/engine.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace client {

class C_DocumentFile;

// Files that somebody reads, by their ending. Others could be programs.
bool IsDocumentName(std::u16string_view name);

class C_EmbeddedDocuments
{
public:
    explicit C_EmbeddedDocuments(C_RichTextEngine& engine);
    ~C_EmbeddedDocuments();

    // Shown as a sheet with its name. False when it can't be read, or is too large for a letter.
    bool Insert(const std::u16string& path);
    // The one at this place. False for what is none, and for what no desktop should open.
    bool Open(TextPlace place);
    // To be called now and then: takes what was saved. False when no document is open any more.
    bool Look();

private:
    struct S_Open
    {
        std::shared_ptr<const S_TextField> field; // that holds it
        std::unique_ptr<C_DocumentFile> file;
    };
    void TakeBack(S_Open& open);

    C_RichTextEngine& mEngine;
    std::vector<S_Open> mOpen;
};

} // namespace client
