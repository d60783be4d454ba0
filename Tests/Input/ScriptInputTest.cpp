/*
 * Reads input the way scripts do, through natives that are found by their script names. The test
 * sets the state directly in the manager of a small script world and checks that the same values
 * arrive, and that bad arguments end in false or in an exception.
 */
#include "Runtime/Bindings/Input/BindInput.h"
#include "Runtime/Bindings/Settings/BindSettings.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "ScriptApi/Math/Vector3.h"
#include "ScriptApi/Object/UlmarException.h"
#include "ScriptCore/Native.h"
#include "Tests/Support/ScriptWorld.h"
#include <gtest/gtest.h>

// The natives through which scripts read their input.
using Script::Native;
using Script::String;
// The function is found by this string, so the compiler can't check the signature; it has to match
// what is bound under the name.
static Native<bool(int32_t)> s_GetKey{"UlmarEngine.Input::GetKeyInt"};
static Native<bool(int32_t)> s_GetMouseButtonDown{"UlmarEngine.Input::GetMouseButtonDown"};
static Native<float(const String&)> s_GetAxis{"UlmarEngine.Input::GetAxis"};
static Native<UlmarEngine::Vector3()> s_GetMousePosition{"UlmarEngine.Input::get_mousePosition"};

TEST(ScriptInput, ReadsTheManager) {
    ScriptWorld world({RegisterSettings, BindSettings, RegisterInput, BindInput});
    InputManager& input = GetInputManager();
    input.SetKeyState(kFirstMouseButton + 6, true);
    input.mousePosition = {3, 4};
    input.ProcessInput();
    EXPECT_TRUE(s_GetMouseButtonDown(6));
    // Mouse buttons go from 0 to 6. Numbers outside give false, unlike key codes, which throw
    // below.
    EXPECT_FALSE(s_GetMouseButtonDown(7) || s_GetMouseButtonDown(-1));
    EXPECT_TRUE(s_GetKey(kFirstMouseButton + 6));
    // 0 is within the range of codes, so it gives false and doesn't throw.
    EXPECT_FALSE(s_GetKey(0));
    EXPECT_THROW(s_GetKey(-1), UlmarEngine::UlmarException);
    // 569 is the last key with a name, so 570 is just past the end.
    EXPECT_THROW(s_GetKey(570), UlmarEngine::UlmarException);
    EXPECT_EQ(s_GetAxis("Horizontal"), 0);
    EXPECT_EQ(s_GetMousePosition().y, 4);
}
