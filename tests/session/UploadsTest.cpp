#include "session/services/Uploads.h"
#include "support/HallTest.h"

using testing::ElementsAre;
using testing::EndsWith;
using testing::SizeIs;

namespace {

class UploadsTest : public HallTest {};

} // namespace

// Not every phone answers in the order in which it was asked.
TEST_F(UploadsTest, FilesGoToThePhoneOneAtATime) {
    hear("platform");
    std::vector<std::string> arrived;
    for (const char* name : {"a", "b", "c"})
        uploads::sendFile(nullptr, name, "chat",
                          [&arrived, name](const std::string& path) { arrived.push_back(name + path); });
    EXPECT_THAT(heard, ElementsAre(EndsWith(" a")));
    bus()->invoke("upload_callback", "/upload/1");
    frame();
    EXPECT_THAT(heard, ElementsAre(EndsWith(" a"), EndsWith(" b")));
    frame(601); // the phone has lost it
    frame();
    EXPECT_THAT(heard, SizeIs(3));
    bus()->invoke("upload_callback", "/upload/3");
    frame();
    EXPECT_THAT(arrived, ElementsAre("a/upload/1", "b", "c/upload/3"));
}
