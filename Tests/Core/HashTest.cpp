/*
 * Compares checksums and hashes with known results, and checks that data fed in pieces hashes like
 * the same data fed at once. It also fixes the text forms of the SHA-1 and 128-bit values.
 */
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Core/Hash/Hash128.h"
#include "Runtime/Core/Hash/MurmurHash.h"
#include "Runtime/Core/Hash/SHA1.h"
#include <cstring>
#include <gtest/gtest.h>
#include <vector>

TEST(Hash, Crc32ContinuesFromItsState) {
    EXPECT_EQ(CRC32("123456789", 9), 0xCBF43926);
    EXPECT_EQ(CRC32(nullptr, 0), 0u);
    // The running state passes from call to call and gives the checksum after CRC32End.
    uint32_t state = CRC32Update(CRC32Begin(), "1234", 4);
    EXPECT_EQ(CRC32Update(state, nullptr, 0), state);
    EXPECT_EQ(CRC32End(CRC32Update(state, "56789", 5)), 0xCBF43926);
    EXPECT_EQ(CRC32Name("123456789"), 0xCBF43926);
    EXPECT_EQ(CRC32Name(std::string_view("1\0002", 3)), CRC32("1", 1)) << "a name ends at its first zero byte";
}

TEST(Hash, Sha1AsText) {
    EXPECT_EQ(SHA1ToHexString("abc", 3), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(SHA1ToHexString("", 0), "da39a3ee5e6b4b0d3255bfef95601890afd80709");
}

/// The algorithms' published verification: a hash of the hashes of 256 keys, of every length from 0 to 255.
template <class Word> static uint32_t Verify(Word (*hash)(const void*, size_t, Word)) {
    uint8_t key[256];
    Word hashes[256];
    for (int i = 0; i < 256; i++) {
        key[i] = uint8_t(i);
        // Key i covers bytes 0 to i - 1, with the seed counting down from 256 to 1.
        hashes[i] = hash(key, size_t(i), Word(256 - i));
    }
    // A 64-bit result is cut to its low 32 bits.
    return uint32_t(hash(hashes, sizeof hashes, 0));
}

TEST(Hash, MurmurHashes) {
    EXPECT_EQ(Verify(ComputeMurmurHash64A), 0x1F0D3804u);
    EXPECT_EQ(Verify(ComputeMurmurHash2A), 0x7FBD4396u);

    const char text[] = "a text in pieces";
    // Tries the splits of the 16 characters into three pieces, such as 1, 2 and 13, including
    // empty ones. Pieces that end inside a 4-byte word must not change the hash.
    for (size_t first = 0; first < strlen(text); first++)
        for (size_t second = first; second < strlen(text); second++) {
            MurmurHash2A hash(7);
            hash.Add(text, first);
            hash.Add(text + first, second - first);
            hash.Add(text + second, strlen(text) - second);
            ASSERT_EQ(hash.Finish(), ComputeMurmurHash2A(text, strlen(text), 7)) << first << " " << second;
        }
}

TEST(Hash, Hash128TextStartsWithTheLowestDigit) {
    // Within each word the digits run from lowest to highest, so 0xF gives "f0000000".
    EXPECT_EQ(Hash128ToHexString({{0x12345678, 0, 0xF, 0xABCDEF01}}), "8765432100000000f000000010fedcba");
    Hash128 a, b;
    NewGUIDBytes(a);
    NewGUIDBytes(b);
    EXPECT_NE(a, b);
}
