// The formats in which programs on an X server exchange texts.
#include "display_of_test.h"

#include <gtest/gtest.h>

#include "platform/display/x11/data_types.h"

namespace platform::x11 {

// Offers lists of type names to TypesOf, as another program would, and checks which one it picks,
// whatever their order in the list.
TEST(DataTypes, ATextIsTakenInItsBestFormat)
{
    const DisplayOfTest virtualServer;
    const std::unique_ptr<Server> server = Server::Connect(virtualServer.Name().c_str());
    ASSERT_TRUE(server);
    const struct
    {
        std::vector<const char*> offered;
        const char* taken;
    } cases[] = {
        {{"STRING", "TARGETS", "text/plain", "UTF8_STRING"}, "UTF8_STRING"},
        {{"STRING", "text/plain", "text/plain;charset=utf-8"}, "text/plain;charset=utf-8"},
        {{"TIMESTAMP", "STRING"}, "STRING"},
    };
    for (const auto& c : cases) {
        std::vector<Atom> offered;
        for (const char* const name : c.offered)
            offered.push_back(server->Name(name));
        const std::vector<OfferedType> types = TypesOf(*server, offered);
        // Several names for text must shrink to one entry, and names such as TARGETS or TIMESTAMP
        // add none. Stopping here also keeps types[0] from being read in an empty list.
        ASSERT_EQ(types.size(), 1u) << c.taken;
        EXPECT_EQ(server->NameOf(types[0].target), c.taken);
    }
}

} // namespace platform::x11
