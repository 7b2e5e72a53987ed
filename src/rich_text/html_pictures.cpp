#include "rich_text/html_pictures.h"

#include "base/text/base64.h"
#include "platform/system/text.h"
#include "rich_text/html_tree.h"
#include "rich_text/pictures.h"

namespace client {

std::string MakeAddressOfPicture(const S_TextObject& picture)
{
    const bool isForAll = picture.pictureKind == S_TextObject::Png || picture.pictureKind == S_TextObject::Jpeg ||
                          picture.pictureKind == S_TextObject::OtherPicture;
    const bool isAsItCame = isForAll && picture.cropping == S_Cropping();
    const std::string made = isAsItCame ? std::string() : MakePngOfPicture(picture);
    const std::string& bytes = made.empty() ? picture.data : made;
    C_StringA data;
    Base64Encode(static_cast<int32_t>(bytes.size()), bytes.data(), data);
    return (bytes.starts_with("\xFF\xD8") ? "data:image/jpeg;base64," : "data:image/png;base64,") +
           std::string(data.GetView());
}

static size_t FindEndOfTag(std::string_view page, size_t begin)
{
    char quote = 0;
    for (size_t place = begin; place < page.size(); ++place) {
        const char sign = page[place];
        if (!quote && sign == '>')
            return place + 1;
        if (sign == quote)
            quote = 0;
        else if (!quote && (sign == '"' || sign == '\''))
            quote = sign;
    }
    return page.size();
}

std::string EmbedPictures(std::string_view page, const std::function<std::string(const std::u16string& name)>& readFile)
{
    const C_HtmlTree tree(page);
    const bool isXml = IsXml(page);
    std::string whole;
    size_t written = 0;
    const std::function<void(const xmlNode&)> visit = [&](const xmlNode& node) {
        const std::string name = NameOf(node) == "img" ? AttributeOf(node, "src") : std::string();
        if (!name.empty() && !name.starts_with("data:")) {
            const S_TextObject picture = MakePicture(readFile(WideFromUtf8(name)));
            const size_t begin = tree.FindBegin(node);
            if (!picture.data.empty() && begin >= written) {
                S_HtmlTag tag = ReadTag(node);
                tag.Set("src", MakeAddressOfPicture(picture));
                whole += page.substr(written, begin - written);
                whole += tag.Write(isXml);
                written = FindEndOfTag(page, begin);
            }
        }
        for (const xmlNode* child = node.children; child; child = child->next)
            visit(*child);
    };
    visit(tree.GetRoot());
    return whole += page.substr(written);
}

} // namespace client
