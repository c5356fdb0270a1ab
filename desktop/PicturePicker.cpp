/*
 * Turns the orders of the bus into a choice of picture and an upload, and reports each stage to
 * "imagePicker_callback". invoke() splits the order and returns at once; the answers come later
 * through the callback that pick() hands to the dialog or the list.
 */
#include "desktop/PicturePicker.h"

#include "ui/MessageController.h"

namespace {

void tell(const std::string& outcome) { fn::FunctionFactory::getInstance()->invoke("imagePicker_callback", outcome); }

void tellUploaded(const std::string& path) { tell(path.empty() ? "imageUploadFail" : "imageUploadFinish " + path); }

} // namespace

PicturePicker::PicturePicker(bool hasDesktop, std::string folder)
    : hasDesktop_(hasDesktop)
    , folder_(std::move(folder))
    , uploads_(tellUploaded) {}

std::string PicturePicker::invoke(const std::string& order) {
    const std::vector<std::string> words = splitString(order, " ");
    // An order without a second word is ignored, and nothing is told.
    if (words.size() < 2) return "";
    if (words[0] == "check") return words[1] == "pick" ? "yes" : "no";
    const bool isAvatar = words[0] == "pickAvatar";
    if (words[0] == "pick" || isAvatar) pick(words[1], isAvatar);
    if (words[0].starts_with("take")) {
        MessageController::tipRes("main", "desktop_no_camera");
        tell("imagePickerCancel");
    }
    return "";
}

void PicturePicker::pick(const std::string& address, bool isAvatar) {
    const auto upload = [this, address, isAvatar](const std::string& file) {
        if (file.empty()) return tell("imagePickerCancel");
        tell("imagePickerFinish " + file);
        // The turn is taken when the picture is chosen, so results are told in the order of
        // choosing, whichever upload ends first.
        uploadFile(address, file, isAvatar, uploads_.next());
    };
    // The list opens when there is no desktop window or open() finds no dialog; both get the same
    // callback.
    if (!hasDesktop_ || !dialog_.open(folder_, upload)) PictureFolder::show(folder_, upload);
}
