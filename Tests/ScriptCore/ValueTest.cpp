/*
 * Checks a Value that can hold nothing, a number, text, an enum, a struct, a list or an object.
 * Get demands the exact type; ConvertTo changes the held type in place by rules that are looser
 * for messages. Equals and ToString use what the held type offers and otherwise fall back on its
 * description or identity.
 */
#include "ScriptCore/Exception.h"
#include "ScriptCore/Type.h"
#include <gmock/gmock.h>

using namespace Script;

namespace {
enum class Mode { Once, Loop };
void Describe(EnumDescription<Mode>& type) { type.Enum("Values.Mode", {{"Once", Mode::Once}, {"Loop", Mode::Loop}}); }

struct Vector {
    float x = 0, y = 0;
    // The tolerant == and the exact Equals disagree on purpose, so a test can tell which of them
    // Value calls. Vector has no description and can be held all the same.
    bool operator==(const Vector& other) const { return std::abs(x - other.x) < 0.1f && std::abs(y - other.y) < 0.1f; }
    bool Equals(const Vector& other) const { return AreEqual(x, other.x) && AreEqual(y, other.y); }
    String ToString() const { return "(x, y)"; }
};
struct Pair { // has no ==, so the described fields are compared
    String name;
    int32_t count = 0;
    static void Describe(Description<Pair>& type) {
        type.Struct("Values.Pair");
        type.Field("name", &Pair::name);
        type.Field("count", &Pair::count);
    }
};
} // namespace

TEST(Value, HoldsExactTypes) {
    Value none, number = 5, real = 5.0f, text = "five";
    EXPECT_TRUE(none == nullptr && none.GetType() == nullptr && number != nullptr);
    EXPECT_EQ(number.GetType(), &TypeOf<int32_t>());
    EXPECT_TRUE(real.Is<float>() && !real.Is<double>());
    EXPECT_THROW(number.Get<float>(), InvalidCastException);
    EXPECT_THROW(none.Get<int>(), InvalidCastException);
    // A null string or reference makes the whole Value null, so no typed null exists.
    EXPECT_EQ(Value(String()), nullptr);
    EXPECT_EQ(Value(AnyRef()), nullptr);
    Value large = List<int>{1, 2, 3}, copy = large;
    large = text;
    // Assigning to the original must not reach the list held by the copy.
    EXPECT_EQ(copy.Get<List<int>>()[2], 3);
    EXPECT_EQ(large.Get<String>(), "five");
}

TEST(Value, Conversions) {
    struct Case {
        Value from;
        const Type& to;
        // Allows lossy conversions: 2.9f to int is refused without it and gives 2 with it.
        bool inMessage;
        const char* result; ///< null when the conversion is refused
    };
    // The types decide, not the number: an int64_t of 5 is refused for int. In messages fractions
    // are cut towards zero, 1e20 is clamped and NaN becomes 0. Null turns into the default of a
    // number or enum but stays null for text and objects.
    const Case cases[] = {
        {5, TypeOf<float>(), false, "5"},         {5, TypeOf<int64_t>(), false, "5"},
        {5, TypeOf<int16_t>(), false, nullptr},   {int64_t(5), TypeOf<int>(), false, nullptr},
        {2.9f, TypeOf<int>(), false, nullptr},    {2.9f, TypeOf<int>(), true, "2"},
        {-2.9, TypeOf<int>(), true, "-2"},        {1e20, TypeOf<int>(), true, "2147483647"},
        {std::nan(""), TypeOf<int>(), true, "0"}, {0.5, TypeOf<float>(), true, "0.5"},
        {5, TypeOf<bool>(), true, nullptr},       {true, TypeOf<int>(), true, nullptr},
        {"5", TypeOf<int>(), true, nullptr},      {5, TypeOf<String>(), true, nullptr},
        {Mode::Loop, TypeOf<int>(), false, "1"},  {1, TypeOf<Mode>(), true, nullptr},
        {nullptr, TypeOf<int>(), false, "0"},     {nullptr, TypeOf<Mode>(), false, "Once"},
        {nullptr, TypeOf<String>(), false, ""},   {nullptr, TypeOf<Ref<ScriptObject>>(), false, ""},
        {5, TypeOf<Value>(), false, "5"},         {"text", TypeOf<Ref<ScriptObject>>(), false, nullptr},
    };
    for (auto& [from, to, inMessage, result] : cases) {
        SCOPED_TRACE(from.ToString().Utf8() + " to " + to.name);
        Value value = from;
        EXPECT_EQ(value.ConvertTo(to, inMessage), result != nullptr);
        if (!result) {
            // A refused conversion must leave the value as it was.
            EXPECT_TRUE(value.Equals(from));
            continue;
        }
        EXPECT_EQ(value.ToString(), result);
        // Null has no type to compare, and converting to Value itself keeps the type already held.
        if (value != nullptr && &to != &TypeOf<Value>()) { EXPECT_EQ(value.GetType(), &to); }
    }
}

TEST(Value, EqualsIsExact) {
    EXPECT_TRUE(Value(1).Equals(1));
    EXPECT_FALSE(Value(1).Equals(1.0f));
    // Unlike ==, Equals takes NaN as equal to itself.
    EXPECT_TRUE(Value(NAN).Equals(NAN));
    EXPECT_TRUE(Value("a").Equals(String("a")));
    EXPECT_TRUE(Value().Equals(nullptr));
    EXPECT_FALSE(Value(0).Equals(nullptr));
    EXPECT_TRUE((Vector{1, NAN} != Vector{1, NAN}));
    EXPECT_TRUE(Value(Vector{1, NAN}).Equals(Vector{1, NAN}));
    // The difference of 0.01 is within the 0.1 that == tolerates, but Equals on the next line
    // refuses it.
    EXPECT_TRUE((Vector{1, 2} == Vector{1, 2.01f}));
    EXPECT_FALSE(Value(Vector{1, 2}).Equals(Vector{1, 2.01f}));
    EXPECT_TRUE(Value(Pair{"a", 1}).Equals(Pair{"a", 1}));
    EXPECT_FALSE(Value(Pair{"a", 1}).Equals(Pair{"b", 1}));
    auto object = New<ScriptObject>();
    // Objects are equal by identity, not by content.
    EXPECT_TRUE(Value(object).Equals(object));
    EXPECT_FALSE(Value(object).Equals(New<ScriptObject>()));
}

TEST(Value, AsText) {
    EXPECT_EQ(Value().ToString(), "");
    EXPECT_EQ(Value(true).ToString(), "True");
    EXPECT_EQ(Value(u'é').ToString() + Value('x').ToString(), "éx");
    EXPECT_TRUE(Value(std::string("text")).Is<String>() && Value(std::string_view("text")).Is<String>());
    EXPECT_EQ(Value(Mode::Loop).ToString(), "Loop");
    EXPECT_EQ(Value(Mode(5)).ToString(), "5");
    EXPECT_EQ(Value(Vector()).ToString(), "(x, y)");
    // Without a ToString of its own, a struct shows its described name.
    EXPECT_EQ(Value(Pair()).ToString(), "Values.Pair");
    EXPECT_EQ(Value(New<ScriptObject>()).ToString(), "System.Object");
    EXPECT_EQ(Value(&TypeOf<Pair>()).ToString(), "Values.Pair");
    // 255 is FF in hexadecimal, filled up to four digits.
    EXPECT_EQ(Value(uint8_t(255)).ToString("X4"), "00FF");
}
