/*
 * Checks that equal texts share one index, that a hash leads back to its name, and that built-in
 * names encode where their value is kept.
 */
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include <gtest/gtest.h>

TEST(FastPropertyName, EqualNamesHaveOneIndex) {
    FastPropertyName first("_FirstName"), time("_Time"), second("_SecondName");
    EXPECT_EQ(second.index, first.index + 1) << "built-in names take no index";
    EXPECT_EQ(FastPropertyName("_FirstName"), first);
    EXPECT_STREQ(first.GetName(), "_FirstName");
    EXPECT_STREQ(FastPropertyName().GetName(), "<noninit>");
    EXPECT_STREQ(FastPropertyName::FromIndex(123456).GetName(), "<noninit>");

    EXPECT_EQ(FastPropertyName::FindByHash(FastPropertyName::HashName("_SecondName")), second);
    EXPECT_EQ(FastPropertyName::HashName("abc"), 0x052441C2u);
    EXPECT_EQ(FastPropertyName::HashName(""), 0u);
    EXPECT_FALSE(FastPropertyName::FindByHash(12345).IsValid());

    // The cleanup forgets the names but goes on counting, so _FirstName gets a higher index than
    // before and an old value does not match a new name.
    FastPropertyName::CleanupNames();
    EXPECT_STREQ(first.GetName(), "<noninit>");
    EXPECT_GT(FastPropertyName("_FirstName"), second);
}

TEST(FastPropertyName, SaysWhereTheDeviceKeepsAValue) {
    // The top two bits are the tag and the rest a slot: 0x4000000A is slot 10 under tag 1.
    EXPECT_EQ(FastPropertyName("glstate_light2_position").index, 0x4000000A);
    EXPECT_STREQ(FastPropertyName("glstate_light2_position").GetName(), "ulmar_LightPosition2");
    EXPECT_EQ(FastPropertyName("ulmar_World2Shadow0").index, int(0x80000005));
    EXPECT_EQ(FastPropertyName("bump").index, int(0xC0000007));
    EXPECT_EQ(FastPropertyName("bump").GetTag(), FastPropertyName::kBuiltinTexture);
    EXPECT_EQ(FastPropertyName().GetTag(), FastPropertyName::kOrdinary);
}
