// Numbers, texts and values of the engine: their bytes and their type trees.
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Math/Matrix4x4.h"
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/LayerMask.h"
#include "Tests/ScriptFields/Support.h"

namespace {
enum class Mode { Off, On };
// Its underlying type is a single byte, so it is stored as UInt8 and needs padding. Mode, with the
// default underlying type, is stored as an int.
enum class Small : uint8_t { A, B };

/// A class with one field of type T, followed by another that shows whether reading stays in step.
template <class T> class With : public ScriptObject {
public:
    static void Describe(Description<With>& type) {
        // Each instantiation describes itself under its own name, since one fixed name would be
        // shared by With<bool>, With<String> and the rest.
        type.template Class<ScriptObject>(typeid(With).name());
        type.Field("v", &With::v);
        type.Field("end", &With::end);
    }
    T v{};
    // The bytes ffffffff of this value have to follow those of v directly. If v is written with a
    // wrong size or wrong padding, they appear in another place.
    int32_t end = -1;
};

/// Checks the stored bytes and the type tree of a value, and that it reads back the same.
template <class T> void ExpectForm(T value, const std::string& bytes, const std::string& tree) {
    With<T> object, copy;
    object.v = value;
    const SerializedBytes written = Write(object);
    EXPECT_EQ(Hex(written), bytes + " ffffffff") << TypeOf<T>().name;
    // Clears the default of -1, so that the ffffffff in the second writing can only come from the
    // bytes that were read.
    copy.end = 0;
    Read(copy, written);
    // Compares stored bytes instead of values, so T needs no operator==.
    EXPECT_EQ(Hex(Write(copy)), Hex(written)) << TypeOf<T>().name;
    EXPECT_EQ(DescribeFields(TypeOf<With<T>>()), tree + "end int 4\n") << TypeOf<T>().name;
}
} // namespace

TEST(ScriptFieldValues, Numbers) {
    ExpectForm(true, "01000000", "v UInt8 1 4100\n");
    // The value takes one byte, fe, and three zero bytes fill the group, so that the next field
    // starts at a multiple of four.
    ExpectForm(int8_t(-2), "fe000000", "v SInt8 1 4000\n");
    ExpectForm(uint8_t(200), "c8000000", "v UInt8 1 4000\n");
    ExpectForm(int32_t(-2), "feffffff", "v int 4\n");
    // The lowest byte comes first: 1.0f is 0x3f800000 and is stored as 00 00 80 3f.
    ExpectForm(1.0f, "0000803f", "v float 4\n");
    ExpectForm(1.0, "00000000 0000f03f", "v double 8\n");
    ExpectForm(Mode::On, "01000000", "v int 4\n");
    ExpectForm(Small::B, "01000000", "v UInt8 1 4000\n");
}

TEST(ScriptFieldValues, Lists) {
    const std::string size = "  size int 4\n";
    auto array = [&](const char* flags) { return std::string(" Array Array") + flags + "\n" + size; };
    ExpectForm(Array<bool>{true, false, true}, "03000000 01000100",
               "v vector 4100\n" + array(" 4000") + "  data UInt8 1\n");
    // Elements are packed and only the end of the list is padded: the count 5, five single bytes,
    // then three zero bytes. Padding each element would take twenty bytes.
    ExpectForm(Array<uint8_t>{1, 2, 3, 4, 5}, "05000000 01020304 05000000",
               "v vector 4000\n" + array(" 4000") + "  data UInt8 1\n");
    ExpectForm(List<int8_t>{-1}, "01000000 ff000000", "v vector 4000\n" + array("") + "  data SInt8 1\n");
    ExpectForm(List<char16_t>{u'a'}, "01000000 61000000", "v vector 4000\n" + array("") + "  data UInt16 2\n");
    // Three elements of two bytes make six, so two zero bytes follow.
    ExpectForm(List<int16_t>{1, 2, 3}, "03000000 01000200 03000000",
               "v vector 4000\n" + array("") + "  data SInt16 2\n");
    ExpectForm(List<uint32_t>{}, "00000000", "v vector\n" + array("") + "  data unsigned int 4\n");
    ExpectForm(List<int64_t>{-1}, "01000000 ffffffff ffffffff", "v vector\n" + array("") + "  data SInt64 8\n");
    // Each text is padded by itself: "abc" has its length, three bytes and one zero byte. The null
    // text is stored as length 0, with nothing after it.
    ExpectForm(Array<String>{"abc", nullptr, "x"}, "03000000 03000000 61626300 00000000 01000000 78000000",
               "v vector\n" + array("") + "  data string\n   Array Array 4001\n    size int 4\n    data char 1\n");
    ExpectForm(Array<Small>{Small::B}, "01000000 01000000", "v vector 4000\n" + array(" 4000") + "  data UInt8 1\n");
}

TEST(ScriptFieldValues, Texts) {
    const std::string tree = "v string\n Array Array 4001\n  size int 4\n  data char 1\n";
    ExpectForm(String("abc"), "03000000 61626300", tree);
    // The length counts bytes of UTF-8, not characters: U+00E9 becomes c3 a9, so 2 is stored, and
    // two bytes of padding follow.
    ExpectForm(String(u"\xe9"), "02000000 c3a90000", tree);
    // The text ends at the first null character: of the three units only "a" is stored, with
    // length 1.
    ExpectForm(String(std::u16string_view(u"a\0b", 3)), "01000000 61000000", tree);
    ExpectForm(String(), "00000000", tree);
    With<String> text;
    EXPECT_EQ(text.v, nullptr);
    Read(text, Write(text));
    EXPECT_NE(text.v, nullptr); // a text that was read is never null
}

TEST(ScriptFieldValues, EngineValues) {
    const std::string one = "0000803f", two = "00000040", three = "00004040", four = "00008040";
    ExpectForm(Vector2{1, 2}, one + " " + two, "v Vector2f 8 200000\n x float 4\n y float 4\n");
    ExpectForm(Vector3{1, 2, 3}, one + " " + two + " " + three,
               "v Vector3f 12 200000\n x float 4\n y float 4\n z float 4\n");
    ExpectForm(Rect{1, 2, 3, 4}, one + " " + two + " " + three + " " + four,
               "v Rectf 16 v2\n x float 4\n y float 4\n width float 4\n height float 4\n");
    // Shares its type name with Color, but is stored as one number of four bytes, where Color has
    // four floats.
    ExpectForm(Color32{1, 2, 3, 4}, "01020304", "v ColorRGBA 4 v2\n rgba unsigned int 4 1\n");
    ExpectForm(Color{1, 2, 3, 4}, one + " " + two + " " + three + " " + four,
               "v ColorRGBA 16 200000\n r float 4 1\n g float 4 1\n b float 4 1\n a float 4 1\n");
    ExpectForm(LayerMask(5), "05000000", "v BitField 4 v2\n m_Bits unsigned int 4 400001\n");
    // The second argument is the full size, while the stored extent is half of it: (2, 4, 6)
    // becomes (1, 2, 3).
    ExpectForm(Bounds(Vector3{1, 1, 1}, Vector3{2, 4, 6}),
               one + " " + one + " " + one + " " + one + " " + two + " " + three,
               "v AABB 24\n m_Center Vector3f 12 200000\n  x float 4\n  y float 4\n  z float 4\n"
               " m_Extent Vector3f 12 200000\n  x float 4\n  y float 4\n  z float 4\n");

    With<Array<Matrix4x4>> matrices; // stored in row-major order, though column-major in memory
    matrices.v = {Matrix4x4::identity()};
    matrices.v[0].m03 = 2;
    const SerializedBytes bytes = Write(matrices);
    // Six groups of eight digits and five spaces make 53 characters: the count, the four values of
    // the first row, and the first of the second row. The 2 of m03 is the fourth value here; in
    // column-major order it would be the thirteenth.
    EXPECT_EQ(Hex(bytes).substr(0, 53), "01000000 0000803f 00000000 00000000 00000040 00000000");
    // Clears the matrix, so that the 2 found below must have been read from the bytes.
    matrices.v[0] = {};
    Read(matrices, bytes);
    EXPECT_EQ(matrices.v[0].m03, 2);
    EXPECT_THAT(DescribeFields(TypeOf<With<Matrix4x4>>()), HasSubstr("v Matrix4x4f 64\n e00 float 4\n e01 float 4\n"));
}
