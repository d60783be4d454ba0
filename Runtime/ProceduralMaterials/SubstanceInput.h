#pragma once
#include "Platform/Procedural/Renderer.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Textures/Texture2D.h"
#include <cfloat>
#include <set>
#include <string>

/// What an input of a procedural material is set to: up to four numbers, or a texture.
struct SubstanceValue {
    static constexpr const char* kTypeName = "SubstanceValue";
    float scalar[4] = {};
    PPtr<Texture2D> texture;
    std::shared_ptr<const Procedural::Picture> picture; // copy of the texture's pixels, for the worker

    void TakePicture(); // copies the texture's pixels
    template <class Kind> void Transfer(Kind& transfer);
};

struct SubstanceEnumItem {
    static constexpr const char* kTypeName = "SubstanceEnumItem";
    int value = 0;
    std::string text;
    template <class Kind> void Transfer(Kind& transfer);
};

/// One input of a procedural material's graph.
struct SubstanceInput {
    static constexpr const char* kTypeName = "SubstanceInput";
    enum Type : int { kEnumeration = 7, kTexture = 8 }; // all others are numbers
    enum Flags : uint32_t {
        kChanged = 0x2,
        kClearedWhenRead = 0x4,
        kMustBeSent = 0x8, // the renderer doesn't have the value yet
        kClamped = 0x10
    };

    std::string name, label, group;
    int type = 1;
    SubstanceValue value;
    int internalType = 0;            // a Procedural::InputKind
    uint32_t internalIndex = 0;      // index in the renderer's list
    uint32_t internalIdentifier = 0; // UID in the package; 0 until it is known
    std::vector<std::string> componentLabels;
    float minimum = -FLT_MAX, maximum = FLT_MAX, step = 0;
    uint32_t flags = kMustBeSent;
    std::set<uint32_t> alteredTexturesUID; // UIDs of the outputs that it affects, in the package
    std::vector<SubstanceEnumItem> enumValues;
    uint32_t linkedIdentifier = 0; // UID in the linked graph

    bool IsPicture() const { return internalType == int(Procedural::kImageInput); }
    /// "$outputsize" and "$randomseed" can be linked as constants.
    bool IsBuiltinConstant() const { return name == "$outputsize" || name == "$randomseed"; }

    /// Brings the value into the input's range and stores it. Returns whether anything changed.
    bool SetValue(SubstanceValue& newValue);

    template <class Kind> void Transfer(Kind& transfer);

private:
    int CountComponents() const; // 0 for a picture
    bool IsInteger() const;
};
