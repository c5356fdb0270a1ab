#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Scene.h"
#include "engine/store/Files.h"
#include "engine/store/ResourceFolder.h"
#include "framework/layout/QELReader.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

// A screen opens while the player's finger is still on the button that asked for it: a layout of 200 elements is read
// and built within 2 ms, once its pictures and glyphs have been seen.

namespace {

using namespace engine;

// 40 rows of a frame, a portrait, a name, an amount and a button.
std::string writeLayout() {
    const std::string file = std::filesystem::temp_directory_path() / "layout_bench.qel";
    std::ofstream layout(file);
    layout << "<Layer>";
    for (int row = 0; row < 40; ++row)
        layout << "<Scale9Sprite name='row" << row << "' src='ui/common.plist/row.png' preferredWidth='600' "
               << "preferredHeight='96' positionType='CenterTop' positionY='" << row * 100 << "'>"
               << "<Sprite src='ui/levels.plist/icon_level_2_nv.png' scaleX='0.6' scaleY='0.6' positionX='60' "
                  "positionType='LeftCenter'/>"
               << "<Label name='name" << row
               << "' text='小龙 Xiao Long' fontSize='28' color='#4a2f1e' "
                  "anchorPointX='0' positionX='120' positionType='LeftCenter'/>"
               << "<Label text='12345' fontSize='24' color='#1b7670' positionX='380' positionType='LeftCenter'/>"
               << "<Button name='button" << row
               << "' textureNormal='ui/common.plist/btn_primary_small.png' "
                  "texturePressed='ui/common.plist/btn_primary_small_pressed.png' text='赠送' fontSize='26' "
                  "textColor='#4a2f1e' positionType='RightCenter' positionX='90'/></Scale9Sprite>";
    layout << "</Layer>";
    return file;
}

void readLayout(benchmark::State& state) {
    enterEngineThread();
    files().setRoot(resourceFolder().string());
    files().setSearchPaths({"main_resources"});
    if (!canvas().openOffscreen({1334, 750})) return state.SkipWithError("no graphics driver");
    const std::string file = writeLayout();
    for (auto _ : state) {
        benchmark::DoNotOptimize(qel::QELReader::create()->read(file));
        state.PauseTiming();
        ReleasePool::drain();
        state.ResumeTiming();
    }
    std::filesystem::remove(file);
}

} // namespace

BENCHMARK(readLayout)->Unit(benchmark::kMillisecond);
