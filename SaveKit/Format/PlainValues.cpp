#include "SaveKit/Format/PlainValues.h"
#include "SaveKit/Format/KS9Format.h"
#include <tuple>

namespace UlmarEngine::SaveKit {

bool ReadRecordStart(const Ref<Stream>& stream, KS9Tag& record) {
    BinaryReader reader(stream);
    record.position = record.nextTagPosition;
    stream->SetPosition(record.position);
    const uint8_t marker = reader.Read<uint8_t>();
    if (marker == 0) return false;
    if (Key(marker) != Key::_Tag)
        throw KS9InvalidDataException("no record begins at byte " + std::to_string(record.position));
    int32_t length = 0;
    try {
        record.tag = reader.ReadString();
        length = reader.Read<int32_t>();
    } catch (const Exception&) {
        throw KS9InvalidDataException("the record at byte " + std::to_string(record.position) + " has no whole start");
    }
    if (length < 0) throw KS9InvalidDataException("the record '" + record.tag + "' has a negative length");
    record.settingsPosition = stream->Position();
    record.nextTagPosition = record.settingsPosition + length;
    return true;
}

void WriteBlock(BinaryWriter& writer, const Bytes& bytes) {
    writer.Write(bytes.Count());
    writer.Write(bytes);
}

Bytes ReadBlock(BinaryReader& reader) {
    const int32_t length = reader.Read<int32_t>();
    Bytes bytes = reader.ReadBytes(std::max(length, 0));
    if (bytes.Count() != length) throw KS9InvalidDataException("a block is not as long as it says");
    return bytes;
}

Bytes EncodeImage(const Texture2D& texture) {
    Bytes png = texture.EncodeToPNG();
    if (png.empty()) throw NullReferenceException("The texture '" + texture.name() + "' can't be encoded as PNG.");
    return png;
}

namespace {
// The numbers of each structure in their stored order, for both directions.
auto NumbersOf(Decimal& d) { return std::tie(d.low, d.middle, d.high, d.flags); }
auto NumbersOf(Vector2& v) { return std::tie(v.x, v.y); }
auto NumbersOf(Vector3& v) { return std::tie(v.x, v.y, v.z); }
auto NumbersOf(Vector4& v) { return std::tie(v.x, v.y, v.z, v.w); }
auto NumbersOf(Quaternion& q) { return std::tie(q.x, q.y, q.z, q.w); }
auto NumbersOf(Color& c) { return std::tie(c.r, c.g, c.b, c.a); }
auto NumbersOf(Color32& c) { return std::tie(c.r, c.g, c.b, c.a); }
auto NumbersOf(Rect& r) { return std::tie(r.x, r.y, r.width, r.height); }
auto NumbersOf(BoneWeight& b) {
    return std::tie(b.boneIndex0, b.boneIndex1, b.boneIndex2, b.boneIndex3, b.weight0, b.weight1, b.weight2, b.weight3);
}

void WriteTexture(BinaryWriter& writer, const Texture2D& texture) {
    constexpr uint8_t kStoredCount = 6; // one more than the properties that follow, as in every stored save
    const Bytes png = EncodeImage(texture);
    writer.Write(kStoredCount);
    WriteBlock(writer, png);
    writer.Write(int32_t(texture.filterMode()));
    writer.Write(texture.anisoLevel());
    writer.Write(int32_t(texture.wrapMode()));
    writer.Write(texture.mipMapBias());
}

Ref<Texture2D> ReadTexture(BinaryReader& reader) {
    const Ref<Texture2D> texture = New<Texture2D>(0, 0);
    ReadProperties(
        reader,
        [&] {
            texture->LoadImage(ReadBlock(reader));
            texture->Apply();
        },
        [&] { texture->SetFilterMode(FilterMode(reader.Read<int32_t>())); },
        [&] { texture->SetAnisoLevel(reader.Read<int32_t>()); },
        [&] { texture->SetWrapMode(TextureWrapMode(reader.Read<int32_t>())); },
        [&] { texture->SetMipMapBias(reader.Read<float>()); });
    return texture;
}
} // namespace

template <class T> void WritePlain(BinaryWriter& writer, const T& value) {
    if constexpr (std::is_arithmetic_v<T> || std::same_as<T, String>) {
        writer.Write(value);
    } else if constexpr (std::same_as<T, Bounds>) {
        WritePlain(writer, value.center);
        WritePlain(writer, value.size());
    } else if constexpr (std::same_as<T, Matrix4x4>) {
        for (int column = 0; column < 4; ++column) WritePlain(writer, value.GetColumn(column));
    } else if constexpr (std::same_as<T, Ref<Texture2D>>) {
        WriteTexture(writer, *value);
    } else {
        T copy = value;
        std::apply([&](auto... numbers) { (writer.Write(numbers), ...); }, NumbersOf(copy));
    }
}

template <class T> T ReadPlain(BinaryReader& reader) {
    T value{};
    if constexpr (std::is_arithmetic_v<T>) {
        value = reader.Read<T>();
    } else if constexpr (std::same_as<T, String>) {
        value = reader.ReadString();
    } else if constexpr (std::same_as<T, Bounds>) {
        value.center = ReadPlain<Vector3>(reader);
        value.SetSize(ReadPlain<Vector3>(reader));
    } else if constexpr (std::same_as<T, Matrix4x4>) {
        for (int column = 0; column < 4; ++column) value.SetColumn(column, ReadPlain<Vector4>(reader));
    } else if constexpr (std::same_as<T, Ref<Texture2D>>) {
        value = ReadTexture(reader);
    } else {
        std::apply([&]<class... N>(N&... numbers) { ((numbers = reader.Read<N>()), ...); }, NumbersOf(value));
    }
    return value;
}

#define INSTANTIATE(name, T)                                                                                           \
    template void WritePlain(BinaryWriter&, const T&);                                                                 \
    template T ReadPlain(BinaryReader&);
KS9_PLAIN_TYPES(INSTANTIATE)

} // namespace UlmarEngine::SaveKit
