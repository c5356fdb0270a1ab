#include "support/HallTest.h"

#include "desktop/PicturePicker.h"
#include "ui/Texts.h"

class PictureFolderTest : public HallTest {};

// A look of the hall may bring no list of pictures.
TEST_F(PictureFolderTest, SaysThatNoPictureCanBeChosenWithoutItsLayout) {
    runScene();
    hear("imagePicker_callback");
    PicturePicker(false).invoke("pick " + server.url());
    frame();
    EXPECT_THAT(popups(), testing::ElementsAre("tip " + ui::text("desktop_no_choice")));
    EXPECT_THAT(heard, testing::ElementsAre("imagePicker_callback imagePickerCancel"));
    stopHearing();
}
