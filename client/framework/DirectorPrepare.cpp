// Brings the pictures of a screen ahead of it.
#include "framework/QELDirector.h"

#include "engine/core/Loop.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/store/Files.h"

#include <tinyxml2.h>

namespace qel {

namespace {

constexpr std::string_view Sheet = ".plist";
constexpr std::string_view Layout = ".qel";
constexpr std::string_view Font = ".fnt";

bool isPicture(std::string_view name) {
    for (const char* ending : {".png", ".jpg", ".jpeg"})
        if (name.ends_with(ending)) return true;
    return false;
}

// The sheets and pictures that a layout names, and those of the layouts that it is built of.
class Pictures {
public:
    explicit Pictures(const std::string& file) { add(file); }
    const std::set<std::string>& files() const { return files_; }

private:
    void add(const std::string& file) {
        if (file.ends_with(Font)) return add(file.substr(0, file.size() - Font.size()) + ".png");
        if (!file.ends_with(Layout)) {
            if (file.ends_with(Sheet) || isPicture(file)) files_.insert(file);
            return;
        }
        if (!layouts_.insert(file).second) return;
        tinyxml2::XMLDocument layout;
        const std::string text = engine::files().readText(file);
        if (layout.Parse(text.data(), text.size()) != tinyxml2::XML_SUCCESS) return;
        if (const auto* root = layout.RootElement()) read(*root); // a file may hold comments alone
    }

    void read(const tinyxml2::XMLElement& element) {
        for (const auto* attribute = element.FirstAttribute(); attribute; attribute = attribute->Next()) {
            const std::string value = attribute->Value();
            const std::size_t frame = value.find(std::string(Sheet) + '/');
            // A layout that is named elsewhere is opened later, if at all.
            const bool isPart = attribute->Name() == std::string_view("src");
            if (frame != value.npos)
                add(value.substr(0, frame + Sheet.size()));
            else if (isPart || !value.ends_with(Layout))
                add(value);
        }
        for (const auto* child = element.FirstChildElement(); child; child = child->NextSiblingElement())
            read(*child);
    }

    std::set<std::string> layouts_;
    std::set<std::string> files_;
};

} // namespace

void QELDirector::prepare(const std::string& file, FileCallback onReady, Owner owner) {
    const FileCallback ready = whileOwned(owner, std::move(onReady));
    engine::runAside([file, ready = ready ? std::make_shared<FileCallback>(ready) : nullptr]() mutable {
        engine::post([file, ready = std::move(ready), pictures = Pictures(file).files()] {
            // Told when the last one lets go of it.
            const std::shared_ptr<void> all(nullptr, [file, ready](void*) {
                if (ready) (*ready)(file);
            });
            const auto arrived = [all](engine::Texture*) {};
            for (const std::string& picture : pictures)
                if (picture.ends_with(Sheet))
                    engine::spriteFrames().prepareSheet(picture, arrived);
                else if (engine::files().exists(picture))
                    engine::textures().prepare(picture, arrived);
        });
    });
}

} // namespace qel
