/*
 * Binds engine functions to script declarations by name and signature, then checks the report and
 * the calls. Declarations are globals that the binder finds by itself, so the order of definitions
 * matters here.
 */
#include "ScriptCore/Native.h"
#include "ScriptCore/Exception.h"
#include <gmock/gmock.h>

using namespace Script;
using testing::HasSubstr;

static Native<int(int)> s_Twice{"Native.Test::Twice"};
static Native<void(int)> s_Load{"Native.Test::Load"};
static Native<int(const String&)> s_LoadText{"Native.Test::Load(System.String)"};
static Native<int(int)> s_Mismatch{"Native.Test::Mismatch"};

namespace {
// Declared ahead of its definition because globals in one file are initialised in order of
// definition; s_Complaint must call it before it is constructed.
extern Native<void()> s_Missing;
const std::string s_Complaint = [] { // of a global constant that is made before the native
    try {
        s_Missing();
    } catch (const InvalidOperationException& exception) { return exception.text; }
    return std::string();
}();
Native<void()> s_Missing{"Native.Test::Missing"};
} // namespace

TEST(Native, AGlobalConstantThatCallsTheEngineIsToldWhy) { EXPECT_THAT(s_Complaint, HasSubstr("global constant")); }

TEST(Native, BoundByNameAndSignature) {
    NativeBinder binder;
    binder.Bind(
        "Native.Test::Twice(System.Int32)", +[](int x) { return 2 * x; });
    binder.Bind(
        "Native.Test::Load", +[](const String& text) { return text.Length(); }); // matched by signature
    binder.Bind(
        "Native.Test::Load", +[](int) {});
    // The name fits, but float(float) is not int(int), so it is reported and calling it throws.
    binder.Bind(
        "Native.Test::Mismatch", +[](float x) { return x; });
    binder.Bind(
        "Native.Test::UnknownToScripts", +[] {});
    const std::string report = binder.Report(); // natives of ScriptApi may follow, if any are linked in
    // If no such name occurs, find gives npos and substr keeps the whole report.
    EXPECT_EQ(report.substr(0, report.find("UlmarEngine.")),
              "Native.Test::Mismatch: script and engine differ on its signature\n"
              "Native.Test::Missing: the engine has none\n");
    EXPECT_EQ(s_Twice(4), 8);
    EXPECT_EQ(s_LoadText("four"), 4);
    EXPECT_THROW(s_Missing(), NotImplementedException);
    EXPECT_THROW(s_Mismatch(1), NotImplementedException);
}
