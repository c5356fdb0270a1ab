// The bus module "imagePicker": lets the user choose one of his pictures and brings it to the file server.
//
//     check pick             "yes"
//     check take             "no": there is no camera
//     pick <address>         sends the picture there that the user chooses
//     pickAvatar <address>   cuts it square before
//
// How it goes is told to "imagePicker_callback":
//
//     imagePickerCancel          nothing was chosen
//     imagePickerFinish <file>   the picture is on its way, and then
//     imageUploadFinish <path>   it is there, or
//     imageUploadFail            it is not
#pragma once

#include "desktop/PictureDialog.h"
#include "desktop/PictureFolder.h"
#include "desktop/Upload.h"
#include "framework/FunctionFactory.h"

class PicturePicker : public fn::Function {
public:
    // Without a window on the desktop no dialog of the desktop opens either, but the list of PictureFolder.
    explicit PicturePicker(bool hasDesktop, std::string folder = PictureFolder::standard());

    std::string invoke(const std::string& order) override;

private:
    void pick(const std::string& address, bool isAvatar);

    const bool hasDesktop_;
    const std::string folder_; // where the user's pictures are
    PictureDialog dialog_;
    UploadTurns uploads_;
};
