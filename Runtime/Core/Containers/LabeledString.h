#pragma once
#include "Runtime/Core/LabelAllocator.h"
#include <string>

template <MemLabel label> using BasicLabeledString =
    std::basic_string<char, std::char_traits<char>, LabelAllocator<char, label>>;

/// Names and paths that objects and managers keep.
using LabeledString = BasicLabeledString<MemLabel::String>;

/// Texts that live as long as the process.
using StaticLabeledString = BasicLabeledString<MemLabel::StaticString>;

/// Texts that are made and dropped within one call.
using TempLabeledString = BasicLabeledString<MemLabel::TempAlloc>;
