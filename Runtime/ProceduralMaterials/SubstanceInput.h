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
    std::shared_ptr<const Procedural::Picture> picture; // the texture's pixels, as the worker sees them

    void TakePicture(); // on the main thread
    template <class Kind> void Transfer(Kind& transfer);
};

struct SubstanceEnumItem {
    static constexpr const char* kTypeName = "SubstanceEnumItem";
    int value = 0;
    std::string text;
    template <class Kind> void Transfer(Kind& transfer);
};

/// One input of the graph that a procedural material draws.
struct SubstanceInput {
    static constexpr const char* kTypeName = "SubstanceInput";
    enum Type : int { kEnumeration = 7, kTexture = 8 }; // others are numbers
    enum Flags : uint32_t {
        kChanged = 0x2,
        kClearedWhenRead = 0x4,
        kMustBeSent = 0x8, // to the renderer
        kClamped = 0x10
    };

    std::string name, label, group;
    int type = 1;
    SubstanceValue value;
    int internalType = 0;            // what it is in the graph
    uint32_t internalIndex = 0;      // in the renderer's list
    uint32_t internalIdentifier = 0; // in the package; 0 until it is linked for the first time
    std::vector<std::string> componentLabels;
    float minimum = -FLT_MAX, maximum = FLT_MAX, step = 0;
    uint32_t flags = kMustBeSent;
    std::set<uint32_t> alteredTexturesUID; // of the outputs that it changes, in the package
    std::vector<SubstanceEnumItem> enumValues;
    uint32_t linkedIdentifier = 0; // in what was linked

    bool IsPicture() const { return internalType == int(Procedural::kImageInput); }
    /// "$outputsize" and "$randomseed", which a material may have fixed.
    bool IsBuiltinConstant() const { return name == "$outputsize" || name == "$randomseed"; }

    /// Brings the value into the input's range, and takes it. Whether that changed anything.
    bool SetValue(SubstanceValue& newValue);

    template <class Kind> void Transfer(Kind& transfer);

private:
    int CountComponents() const;
    bool IsInteger() const { return internalType == 4 || (internalType >= 8 && internalType <= 10); }
};
