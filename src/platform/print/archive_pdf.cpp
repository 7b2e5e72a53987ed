/*
 * Turns a PDF that cairo has finished into an archive file by adding to its end, so the object
 * offsets already in the file stay right. MakeArchivePdf finds the old object table and the
 * catalog, replaces a few entries at equal length, then appends metadata, a colour profile and new
 * copies of the catalog and the info object. A second table and trailer point to these and,
 * through /Prev, back to the old table. The helpers before it build the profile, the XMP text and
 * the strings in the forms that PDF and XML expect.
 */
#include "platform/print/archive_pdf.h"

#include "platform/system/text.h"

#include <array>
#include <cstdint>
#include <cstdlib>
#include <ctime>
#include <map>
#include <optional>

namespace platform {

namespace {

// --- Colours --------------------------------------------------------------------------------------------------------

void PutNumber(std::string& bytes, uint32_t value, int size = 4)
{
    // Highest byte first, as colour profiles want it: 0x0233 with size 2 gives the bytes 02 33.
    for (int shift = 8 * (size - 1); shift >= 0; shift -= 8)
        bytes += static_cast<char>(value >> shift);
}

void PutFixed(std::string& bytes, double value)
{
    // Fixed point with 16 bits after the point, rounded to nearest: 0.9642 becomes 63190, or
    // 0000F6D6. The step through int32_t keeps negative values defined.
    PutNumber(bytes, static_cast<uint32_t>(static_cast<int32_t>(value * 65536 + (value < 0 ? -0.5 : 0.5))));
}

std::string XyzTag(const std::array<double, 3>& value)
{
    // The length is given because the text holds zero bytes, where a plain C string would end.
    std::string tag("XYZ \0\0\0\0", 8);
    for (const double part : value)
        PutFixed(tag, part);
    return tag;
}

// Makes a colour profile, which says that the colours of the file are those of screens.
std::string MakeScreenProfile()
{
    constexpr std::string_view kName = "sRGB";
    std::string description("desc\0\0\0\0", 8);
    // The count includes the terminator, so it is 5 for this name.
    PutNumber(description, static_cast<uint32_t>(kName.size()) + 1);
    description += kName;
    description.append(1 + 4 + 4 + 2 + 1 + 67, '\0'); // terminator, and empty names in other scripts
    std::string curve("curv\0\0\0\0", 8);
    PutNumber(curve, 1);
    PutNumber(curve, 0x0233, 2); // gamma 2.2
    const std::pair<std::string_view, std::string> tags[] = {
        {"desc", description},
        {"cprt", std::string("text\0\0\0\0No copyright", 21)},
        {"wtpt", XyzTag({0.9642, 1, 0.8249})},
        {"rXYZ", XyzTag({0.4361, 0.2225, 0.0139})},
        {"gXYZ", XyzTag({0.3851, 0.7169, 0.0971})},
        {"bXYZ", XyzTag({0.1431, 0.0606, 0.7141})},
        {"rTRC", curve},
        {"gTRC", curve},
        {"bTRC", curve},
    };
    constexpr size_t kHeader = 128, kEntry = 12;
    std::string table, data;
    PutNumber(table, static_cast<uint32_t>(std::size(tags)));
    for (const auto& [name, tag] : tags) {
        table += name;
        // Offsets count from the start of the profile. With 9 tags the data begins at 128 + 4 + 9
        // * 12 = 240.
        PutNumber(table, static_cast<uint32_t>(kHeader + 4 + std::size(tags) * kEntry + data.size()));
        PutNumber(table, static_cast<uint32_t>(tag.size()));
        data += tag;
        // Fills up to a multiple of 4, so that the next tag starts aligned; the size written above
        // leaves the filling out. The first tag has 95 bytes, so the second starts at 240 + 96 =
        // 336.
        data.resize((data.size() + 3) / 4 * 4);
    }
    std::string profile;
    PutNumber(profile, static_cast<uint32_t>(kHeader + table.size() + data.size()));
    profile.append(4, '\0');
    PutNumber(profile, 0x02100000);
    profile += "mntrRGB XYZ ";
    // A fixed time instead of the clock's keeps the profile the same in each run.
    for (const uint32_t part : {2000, 1, 1, 0, 0, 0})
        PutNumber(profile, part, 2);
    profile += "acsp";
    profile.append(28, '\0');
    for (const double part : {0.9642, 1.0, 0.8249})
        PutFixed(profile, part);
    // Fills the rest of the header with zeros, since the offsets above count on exactly 128 bytes.
    profile.resize(kHeader);
    return profile + table + data;
}

// --- The file -------------------------------------------------------------------------------------------------------

std::optional<size_t> NumberAfter(std::string_view text, std::string_view word, size_t from = 0)
{
    const size_t place = text.find(word, from);
    if (place == std::string_view::npos)
        return std::nullopt;
    // strtoul skips blanks and stops at the first sign that is no digit, so "/Root 12 0 R" gives
    // 12. It needs text that ends in a zero byte, as a std::string does; without digits the result
    // is 0, not nullopt.
    return std::strtoul(text.data() + place + word.size(), nullptr, 10);
}

// Replaces bytes by others of the same length, so that everything stays where the file's table says it is.
void Overwrite(std::string& file, std::string_view former, std::string_view next)
{
    // The new text must not be longer than the former one, because the difference is filled with
    // blanks: "/Type /Annot" becomes "/F 4" and 8 blanks.
    for (size_t place = 0; (place = file.find(former, place)) != std::string::npos; place += former.size())
        file.replace(place, former.size(), std::string(next) + std::string(former.size() - next.size(), ' '));
}

std::string ForXml(std::u16string_view text)
{
    std::string xml;
    // Going byte by byte is enough, because in UTF-8 the bytes of other letters never equal these
    // signs. Quotes stay, so the result fits between tags but not inside an attribute.
    for (const char character : Utf8FromWide(text)) {
        switch (character) {
        case '&': xml += "&amp;"; break;
        case '<': xml += "&lt;"; break;
        case '>': xml += "&gt;"; break;
        default: xml += character;
        }
    }
    return xml;
}

std::string ForPdf(std::u16string_view text)
{
    // UTF-16 as hex digits after a byte order mark, so brackets and backslashes need no escape:
    // "A" becomes <FEFF0041>.
    std::string hex = "<FEFF";
    for (const char16_t unit : text)
        hex += Format("%04X", unit);
    return hex + ">";
}

std::string TimeText(const char* format)
{
    const std::time_t now = std::time(nullptr);
    std::tm parts{};
    gmtime_r(&now, &parts);
    char text[40];
    // strftime returns the length written, which is 0 when the buffer is too small; the result is
    // then empty.
    return {text, std::strftime(text, sizeof text, format, &parts)};
}

std::string MakeMetadata(const ArchivePdf& archive)
{
    const std::string time = TimeText("%Y-%m-%dT%H:%M:%SZ");
    return "<?xpacket begin=\"\xEF\xBB\xBF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?>\n"
           "<x:xmpmeta xmlns:x=\"adobe:ns:meta/\"><rdf:RDF xmlns:rdf=\"http://www.w3.org/1999/02/22-rdf-syntax-ns#\">\n"
           "<rdf:Description rdf:about=\"\" xmlns:pdfaid=\"http://www.aiim.org/pdfa/ns/id/\""
           " xmlns:dc=\"http://purl.org/dc/elements/1.1/\" xmlns:xmp=\"http://ns.adobe.com/xap/1.0/\">\n"
           "<pdfaid:part>" +
           std::to_string(archive.part) + "</pdfaid:part><pdfaid:conformance>" + (archive.part == 1 ? "B" : "A") +
           "</pdfaid:conformance>\n<dc:title><rdf:Alt><rdf:li xml:lang=\"x-default\">" + ForXml(archive.title) +
           "</rdf:li></rdf:Alt></dc:title>\n<xmp:CreateDate>" + time +
           "</xmp:CreateDate>\n</rdf:Description></rdf:RDF></x:xmpmeta>\n<?xpacket end=\"r\"?>";
}

} // namespace

// Each return of false comes before the first change, so a refused file stays as it was.
bool MakeArchivePdf(std::string& file, const ArchivePdf& archive)
{
    const size_t lastTable = file.rfind("startxref");
    const size_t trailer = file.rfind("trailer");
    if (lastTable == std::string::npos || trailer == std::string::npos)
        return false;
    const auto table = NumberAfter(file, "startxref", lastTable);
    const auto count = NumberAfter(file, "/Size", trailer);
    const auto root = NumberAfter(file, "/Root", trailer);
    const auto info = NumberAfter(file, "/Info", trailer);
    if (!table || !count || !root || !info)
        return false;
    // The table of all objects has a line of 20 bytes for each.
    constexpr size_t kLine = 20;
    // This is the line of object 0, from which the line of any other object can be counted: object
    // 9 stands 180 bytes further on.
    const size_t firstLine = file.find("0000000000 65535 f", *table);
    if (firstLine == std::string::npos || firstLine + (*root + 1) * kLine > file.size())
        return false;
    const size_t catalog = std::strtoul(file.data() + firstLine + *root * kLine, nullptr, 10);
    const size_t begin = file.find("<<", catalog);
    const size_t end = file.find("endobj", catalog);
    if (begin == std::string::npos || end == std::string::npos || begin > end)
        return false;
    // Keeps what stands between the outer brackets of the catalog, so the new copy loses none of
    // its entries.
    std::string entries = file.substr(begin + 2, file.rfind(">>", end) - begin - 2);

    if (archive.part == 1) // cairo marks pages as possibly transparent, which part 1 does not allow
        Overwrite(file,
                  "/Group <<\n      /Type /Group\n      /S /Transparency\n      /I true\n      /CS /DeviceRGB\n   >>",
                  "");
    Overwrite(file, "/Type /Annot", "/F 4"); // the standard requires links that are printed

    std::map<size_t, size_t> places;
    // Notes the offset before it writes, for the new table. An object with a number already in use
    // replaces the older one, since readers take the newest table first.
    const auto Add = [&](size_t number, const std::string& content) {
        places[number] = file.size();
        file += std::to_string(number) + " 0 obj\n" + content + "\nendobj\n";
    };
    const auto Stream = [](const std::string& words, const std::string& bytes) {
        return "<< " + words + " /Length " + std::to_string(bytes.size()) + " >>\nstream\n" + bytes + "\nendstream";
    };
    // /Size is one more than the highest number in use. With /Size 20 the new objects are 20 and
    // 21, and the new trailer says 22.
    const size_t metadata = *count, profile = *count + 1;
    file += '\n';
    Add(metadata, Stream("/Type /Metadata /Subtype /XML", MakeMetadata(archive)));
    Add(profile, Stream("/N 3", MakeScreenProfile()));
    entries +=
        " /Metadata " + std::to_string(metadata) +
        " 0 R /OutputIntents [<< /Type /OutputIntent /S /GTS_PDFA1 /OutputConditionIdentifier (sRGB) /Info (sRGB)"
        " /DestOutputProfile " +
        std::to_string(profile) + " 0 R >>]";
    if (!archive.language.empty())
        entries += " /Lang (" + archive.language + ")";
    Add(*root, "<<" + entries + " >>");
    Add(*info, "<< /Title " + ForPdf(archive.title) + " /CreationDate (" + TimeText("D:%Y%m%d%H%M%SZ") + ") >>");

    // An FNV-1a hash over all bytes so far, including the new objects; one more multiplication
    // gives the second half of the 32 digits.
    uint64_t identity = 14695981039346656037u;
    for (const char byte : file)
        identity = (identity ^ static_cast<unsigned char>(byte)) * 1099511628211u;
    const std::string id = Format("%016llX%016llX", identity, identity * 1099511628211u);

    const size_t newTable = file.size();
    file += "xref\n";
    // Each object gets a section of its own, because the numbers have gaps. The line must again
    // have 20 bytes, which is why a blank stands before the line break.
    for (const auto& [number, place] : places)
        file += Format("%zu 1\n%010zu 00000 n \n", number, place);
    file += "trailer\n<< /Size " + std::to_string(*count + 2) + " /Root " + std::to_string(*root) + " 0 R /Info " +
            std::to_string(*info) + " 0 R /Prev " + std::to_string(*table) + " /ID [<" + id + "> <" + id +
            ">] >>\nstartxref\n" + std::to_string(newTable) + "\n%%EOF\n";
    return true;
}

} // namespace platform
