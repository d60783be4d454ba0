/*
 * Packs the default font and lists the font, its material and its texture under one name;
 * Font.shader must already be among the resources.
 */
#include "Packer/DefaultResources/DefaultFont.h"
#include "Packer/DefaultResources/DefaultResources.h"
#include "Packer/PackFont.h"
#include "Runtime/Shaders/Shader.h"

static constexpr int kDefaultFontSize = 13;

const char* GetDefaultFontPath() { return ULMAR_DEFAULT_FONT; }

void AddDefaultFont(DefaultResources& resources) {
    const auto [font, material, texture] =
        PackFontWithShader(GetDefaultFontPath(), kDefaultFontSize, resources.Find<Shader>("Font.shader"));
    // Without a packed font, nothing is added.
    if (!font.instanceID) return;
    PPtrToObject(font.instanceID)->SetName("Arial");
    for (PackedObject part : {font, material, texture}) resources.Add(*PPtrToObject(part.instanceID), "Arial.ttf");
}
