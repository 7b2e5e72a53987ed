// Settings that the server changes while the client runs. Each holds for all connections and keeps the value that was
// set last. Some have no effect in this client and are only kept because the server may ask for them.
// control/setting_commands.cpp maps the server's keys to these members.
#pragma once

#include "base/text/strings.h"

#include <atomic>
#include <mutex>

namespace client {

// A text that any thread may read or replace.
template <class Text> class T_SharedText
{
public:
    Text Get() const
    {
        const std::scoped_lock guard(mLock);
        return mText;
    }
    void Set(const Text& text)
    {
        const std::scoped_lock guard(mLock);
        mText = text;
    }

private:
    mutable std::mutex mLock;
    Text mText;
};
using SharedText = T_SharedText<C_StringA>;

struct S_ClientSettings
{
    using Number = std::atomic<int32_t>; // switches are 0 or 1
    static constexpr int32_t kNoColour = static_cast<int32_t>(0xFF000000);

    // Mail
    Number smtpPort{25};
    Number smtpTimeout{10000}; // ms

    // Forms and widgets
    Number standardPopup{1};
    Number contextMenuStyle{0}; // 1: the flat one
    SharedText contextMenuFont;
    Number panelEffectDelay{333}; // ms
    Number scalesForms{1};
    Number modalFadeColour{0}; // 0xAARRGGBB
    Number hidesTreeLines{0};
    Number treeIndent{16};

    // Text editors
    Number rtfProportionalTextBoxGraphics{0};
    Number rtfTextBoxGraphicsBorder{0};
    Number rtfShowAutoHeaderFooter{0};
    Number rtfSaveBitmapsAsPng{0};
    Number rtfHyphenationLevel{-1};
    Number rtfProtectedBackColour{kNoColour};
    Number rtfLinkColour{kNoColour};
    Number rtfLinkStyle{-1};
    Number rtfShowTableGrid{1};
    Number rtfTableAutoWidth{0};
    Number rtfShowPageLayout{0};
    Number rtfShowParagraphMarker{0};
    Number rtfPreviewZoom{0};
    Number rtfStyleBoxWidth{100};
    Number rtfTypefaceBoxWidth{120};
    Number rtfPicturesInPixelSize{0};
    Number rtfIndentTables{0};
    Number rtfTransparentColour{kNoColour};
    Number rtfToolbarTextColour{0};
    Number rtfToolbarBackColour{0xF0F0F0};
    Number rtfToolbarBorderColour{0xC8C8C8};
    Number rtfPageBackColour{kNoColour};
    Number rtfPageBorderColour{kNoColour};
    Number htmlWhiteBackground{0};
    Number htmlEmbedsPictures{0};
    Number editorFolding{0};
    Number nextBreakpointId{0};
    // Only kept: the editor of rich text measures, draws and writes documents in one way, and has no forms to fill in.
    Number rtfWriteLegacyGraphics{0};
    Number rtfInitWithPrinter{0};
    Number rtfOldTableWidth{0};
    Number rtfReadOnlyControls{0};
    Number rtfHighResolution{0};
    SharedText rtfUserGraphicFiles;
    Number rtfTextBoxInTable{0};
    Number rtfGdiPlus{2};

    // PDF files
    Number pdfWritesBookmarks{1};
    Number pdfTagged{0};
    Number pdfA1b{0};
    Number pdfA3a{0};
    // Only kept: the files always hold their fonts, and every letter has its exact place.
    Number pdfEmbedsFonts{0};
    Number pdfExactTexts{0};

    // Hosted components
    Number hostsLibraries{1};
    Number hostsWithVariants{0};

    // HTTP
    Number asksForCertificate{0};
    T_SharedText<C_StringU> certificateName;
    Number certificateOfMachine{0};
};

inline S_ClientSettings g_ClientSettings;

} // namespace client
