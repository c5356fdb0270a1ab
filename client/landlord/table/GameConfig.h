// What the table's pictures and timings share.
#pragma once

struct GameConfig {
    static constexpr const char* g_sFontChinese = "Microsoft Yahei";
    static constexpr double g_fPi = 3.14159265359;
    static constexpr float g_fLayerSlideTime = 0.5f; // seconds in which the table slides in
};
