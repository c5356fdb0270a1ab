// A box that each click switches on or off.
#pragma once

#include "engine/ui/Picture.h"

#include <array>

namespace engine {

class CheckBox : public Widget {
public:
    static CheckBox* create() { return make<CheckBox>(); }
    CheckBox();

    enum class Part { Background, BackgroundPressed, Mark, BackgroundDisabled, MarkDisabled };
    void setPicture(Part part, const std::string& name, PictureSource source = PictureSource::File);
    bool isSelected() const { return selected_; }
    void setSelected(bool selected);
    // Called when the user changes it, before the click handler.
    void setOnChange(std::function<void(CheckBox* sender, bool selected)> handler) { onChange_ = std::move(handler); }

protected:
    void showLook(Look look) override;
    Size naturalSize() const override;
    void onSizeChanged() override;
    void onClicked() override;

private:
    Picture& picture(Part part) { return pictures_[std::size_t(part)]; }

    std::array<Picture, 5> pictures_; // by Part
    bool selected_ = false;
    std::function<void(CheckBox*, bool)> onChange_;
};

} // namespace engine
