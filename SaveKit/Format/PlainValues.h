#pragma once
#include "ScriptApi/Graphics/BoneWeight.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Math/Matrix4x4.h"
#include "ScriptApi/Math/Quaternion.h"
#include "ScriptApi/Math/Rect.h"
#include "ScriptCore/BinaryReader.h"
#include "ScriptCore/BinaryWriter.h"
#include "ScriptCore/Decimal.h"

// Values whose bytes depend on no settings. The legacy format stores them alike.

/// The name by which KS9Reader has a Read_ function, and the type.
// clang-format off
#define KS9_PLAIN_TYPES(X) \
    X(bool, bool) X(char, char16_t) X(string, String) \
    X(sbyte, int8_t) X(short, int16_t) X(int, int32_t) X(long, int64_t) \
    X(byte, uint8_t) X(ushort, uint16_t) X(uint, uint32_t) X(ulong, uint64_t) \
    X(float, float) X(double, double) X(decimal, Decimal) \
    X(Vector2, Vector2) X(Vector3, Vector3) X(Vector4, Vector4) X(Quaternion, Quaternion) X(Matrix4x4, Matrix4x4) \
    X(Color, Color) X(Color32, Color32) X(Rect, Rect) X(Bounds, Bounds) X(BoneWeight, BoneWeight) \
    X(Texture2D, Ref<Texture2D>)
// clang-format on

namespace UlmarEngine::SaveKit {

template <class T> void WritePlain(BinaryWriter& writer, const T& value);
template <class T> T ReadPlain(BinaryReader& reader);

/// A block is an int32 length and that many bytes. Reading throws KS9InvalidDataException when fewer are left.
void WriteBlock(BinaryWriter& writer, const Bytes& bytes);
Bytes ReadBlock(BinaryReader& reader);

Bytes EncodeImage(const Texture2D& texture); ///< as PNG; throws for a format that can't be encoded

/// Reads a byte that counts the stored properties, and runs as many of the readers, from the first on.
void ReadProperties(BinaryReader& reader, auto... readProperty) {
    int left = reader.Read<uint8_t>();
    const auto readIfStored = [&](const auto& read) {
        if (left-- > 0) read();
    };
    (readIfStored(readProperty), ...);
}

} // namespace UlmarEngine::SaveKit
