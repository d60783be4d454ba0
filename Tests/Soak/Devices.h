/*
 * Runs a test once for each graphics device in a table: the suite takes an entry as its parameter,
 * and GetOptions turns that into options for a SampleInShell.
 */
#pragma once
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Tests/Soak/SampleInShell.h"
#include <gtest/gtest.h>

struct SoakDevice {
    const char* name;
    int api;
    bool threaded;
};
// The first entry counts as the usual device: the Rounds test recognises it by its name and gives
// it more rounds than the others.
inline constexpr SoakDevice kSoakDevices[] = {{"ES3", kRenderingAPIOpenGLES3, false},
                                              {"ES2", kRenderingAPIOpenGLES2, false},
                                              {"Threaded", kRenderingAPIOpenGLES3, true},
                                              {"Metal", kRenderingAPIMetal, false}};

/// For tests that run on each of them:
///     INSTANTIATE_TEST_SUITE_P(On, Rounds, testing::ValuesIn(kSoakDevices), OnEachDevice::GetName);
struct OnEachDevice : testing::TestWithParam<SoakDevice> {
    static std::string GetName(const testing::TestParamInfo<SoakDevice>& info) { return info.param.name; }
    static SampleInShell::Options GetOptions(const std::string& level, App::Size size = SampleInShell::Options().size) {
        return {.level = level, .size = size, .api = GetParam().api, .threaded = GetParam().threaded};
    }
};
