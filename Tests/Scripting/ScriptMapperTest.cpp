/*
 * Builds the mapper's serialized form by hand, reads it, looks up shaders by name and writes the
 * mapper back. The output must equal the input, so order and duplicate names have to survive.
 */
#include "Runtime/TextAssets/ScriptMapper.h"
#include "Runtime/Objects/Object.h"
#include "Runtime/TextAssets/TextAsset.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Support/ScriptWorld.h"
#include <gtest/gtest.h>

TEST(ScriptMapper, FindsShadersByOldAndNewNames) {
    ScriptWorld world;
    SerializedBytes bytes;
    auto append = [&](const void* data, size_t size) {
        bytes.insert(bytes.end(), static_cast<const uint8_t*>(data), static_cast<const uint8_t*>(data) + size);
    };
    const char* names[] = {"Diff", "Bump", "Bump", "Specular", "Bump"};
    TextAsset* shaders[std::size(names)];
    int32_t count = std::size(names);
    append(&count, 4);
    // Filled from the back, because later objects get lower IDs; the array is thus in ascending
    // order.
    for (int i = count; i--;) shaders[i] = CreateObject<TextAsset>();
    for (int i = 0; i < count; ++i) { // by ascending instance ID; the names need no padding
        int32_t words[] = {shaders[i]->GetInstanceID(), 0, int32_t(strlen(names[i]))};
        append(words, 12);
        append(names[i], strlen(names[i]));
    }
    auto& mapper = GetScriptMapper();
    ReadObjectFromVector(mapper, bytes);
    EXPECT_EQ(mapper.FindShader("Diff"), shaders[0]);
    // Of several shaders with one name the last counts, unless it is hidden: first index 4, then
    // 2.
    EXPECT_EQ(mapper.FindShader("Bump"), shaders[4]);
    shaders[4]->SetHideFlags(kHideAndDontSave);
    EXPECT_EQ(mapper.FindShader("Bump"), shaders[2]);
    // An old name for "Specular"; its leading space is part of it.
    EXPECT_EQ(mapper.FindShader(" Glossy"), shaders[3]);
    EXPECT_EQ(mapper.FindShader("Glossy"), nullptr);

    SerializedBytes again;
    WriteObjectToVector(mapper, again);
    EXPECT_EQ(again, bytes);
}
