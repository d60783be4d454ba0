/*
 * Throws from a method called by reflection and checks that the message, the name of the thrown
 * class and the stack trace survive the trip through Invoke.
 */
#include "ScriptCore/Exception.h"
#include "ScriptCore/Type.h"
#include <gmock/gmock.h>

using namespace Script;

namespace {
struct ToolException : ArgumentException {
    using ArgumentException::ArgumentException;
};
class Tool : public ScriptObject {
public:
    static void Describe(Description<Tool>& type) {
        type.Class<ScriptObject>("Tool");
        type.Method("Break", &Tool::Break);
    }
    // Inlining would merge this function into its caller, and the trace could no longer start with
    // its own frame.
    [[gnu::noinline]] void Break(const String& how) { throw ToolException("It broke: " + how); }
};
} // namespace

TEST(Exception, TellsWhatWhereAndWhy) {
    Value how = "badly";
    try {
        TypeOf<Tool>().FindMethod("Break")->Invoke(&*New<Tool>(), {&how, 1});
        FAIL();
    } catch (const Exception& error) {
        EXPECT_STREQ(error.what(), "It broke: badly");
        EXPECT_EQ(error.Name(), "ToolException");
        EXPECT_THAT(error.StackTrace(), testing::StartsWith("Tool::Break(String const&)"));
        EXPECT_THAT(error.StackTrace(), testing::HasSubstr("Exception_TellsWhatWhereAndWhy_Test::TestBody()"));
    }
    EXPECT_THROW(throw ToolException(), ArgumentException);
}
