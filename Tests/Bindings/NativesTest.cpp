// Every native of ScriptApi is linked into this program, and the player's areas must bind it.
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Player/Player.h"
#include "ScriptCore/Native.h"
#include <gmock/gmock.h>

TEST(Natives, AreAllBound) {
    const ObjectModel model(GetPlayerAreas(), ObjectModel::kWithoutInitCallbacks);
    for (const Script::AnyNative* native = Script::AnyNative::first; native; native = native->next)
        EXPECT_TRUE(native->function) << native->name << " has no binding of its signature";
}
