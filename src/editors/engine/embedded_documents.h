// Documents in a document. The user opens them in the programs that the desktop has for them, and what is saved there
// comes back.
#pragma once

#include "rich_text/engine.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace client {

class C_DocumentFile;

// True for files that are documents, by their ending. Other files could be programs.
bool IsDocumentName(std::u16string_view name);

class C_EmbeddedDocuments
{
public:
    explicit C_EmbeddedDocuments(C_RichTextEngine& engine);
    ~C_EmbeddedDocuments();

    // Inserts a document, which is shown as a sheet with its name. False if it can't be read or is too large.
    bool Insert(const std::u16string& path);
    // Opens the document at this place. False if there is none, or if no desktop should open it.
    bool Open(TextPlace place);
    // Takes over what was saved; to be called now and then. False when no document is open any more.
    bool Look();

private:
    struct S_Open
    {
        std::shared_ptr<const S_TextField> field; // the field that holds the document
        std::unique_ptr<C_DocumentFile> file;
    };
    void TakeBack(S_Open& open);

    C_RichTextEngine& mEngine;
    std::vector<S_Open> mOpen;
};

} // namespace client
