/*
 * Times two lookups by name in the framework: a handler called through the function bus, and a
 * text fetched from a loaded resource. Both set up their entries before the timed loop, so
 * registering, writing and parsing don't count.
 */
#include "engine/core/Loop.h"
#include "engine/core/Object.h"
#include "engine/store/Files.h"
#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace {

// A call of a handler, its line in the log included: run with the output sent elsewhere.
void callBus(benchmark::State& state) {
    auto* bus = fn::FunctionFactory::getInstance();
    // The handler does next to nothing, so the time is that of the bus itself.
    bus->addHandler("bench", [](const std::string&) { return std::string(); });
    for (auto _ : state)
        benchmark::DoNotOptimize(bus->invoke("bench", "get HOST"));
}
BENCHMARK(callBus);

// Texts of a resource, as every screen asks for them.
void getResource(benchmark::State& state) {
    engine::enterEngineThread();
    const std::string file =
        (std::filesystem::temp_directory_path() / ("bench" + std::to_string(::getpid()) + ".qel")).string();
    std::ofstream layout(file);
    layout << "<Node>";
    std::vector<std::string> keys;
    for (int i = 0; i < 500; ++i) {
        keys.push_back("msg" + std::to_string(i));
        layout << "<Property key=\"" << keys.back() << "\" value=\"网络不给力，请稍后再试\"/>";
    }
    layout << "</Node>";
    // Closing writes out what the stream still buffers; loadResource could otherwise read a layout
    // without its end.
    layout.close();
    auto* director = qel::QELDirector::getInstance();
    director->loadResource("bench", file);
    std::filesystem::remove(file);
    engine::ReleasePool::drain();

    // Walks through all 500 keys and starts again, as 500 % 500 is 0, so that no single key
    // decides the result.
    std::size_t next = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(director->getResource("bench", keys[next++ % keys.size()]).size());
}
BENCHMARK(getResource);

} // namespace
