#pragma once
#include <cstdint>

// Meta flags of a stored field and everything inside it: the third argument of Transfer. Type trees record them, so
// their values belong to the file format.

constexpr uint32_t kNoMetaFlags = 0;

// Flags that the player acts on.
constexpr uint32_t kStrongReference = 0x40; // keeps the referenced object through a level load
constexpr uint32_t kIsAligned = 0x4000;     // padding to 4 bytes follows
constexpr uint32_t kHasAlignedChild = 0x8000;
constexpr uint32_t kIsLink = 0x80000000; // refers to an object that is loaded together with this one

// Hints for tools that show or edit stored objects.
constexpr uint32_t kHiddenField = 0x1;
constexpr uint32_t kReadOnlyField = 0x10;
constexpr uint32_t kShownAsCheckBox = 0x100;
constexpr uint32_t kBasicField = 0x800;        // shown even where most fields are folded away
constexpr uint32_t kShownOnOneLine = 0x200000; // vectors, rotations and colours
constexpr uint32_t kComparedBitwise = 0x400000;
constexpr uint32_t kNotAnimated = 0x800000;
