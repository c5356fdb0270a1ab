// The bus module "imagePicker": lets the user choose one of his pictures and brings it to the file server.
//
//     check pick             "yes"
//     check take             "no": there is no camera
//     pick <address>         answered later by "imagePicker_callback": "imageUploadFinish <path>", "imageUploadFail"
//     pickAvatar <address>   or "imagePickerCancel". An avatar is cut square.
#pragma once

#include "desktop/PictureDialog.h"
#include "framework/FunctionFactory.h"

class PicturePicker : public fn::Function {
public:
    // Without a window on the desktop no dialog of the desktop opens either, but the list of PictureFolder.
    explicit PicturePicker(bool hasDesktop)
        : hasDesktop_(hasDesktop) {}

    std::string invoke(const std::string& order) override;

private:
    void pick(const std::string& address, bool isAvatar);

    const bool hasDesktop_;
    PictureDialog dialog_;
};
