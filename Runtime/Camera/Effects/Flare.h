#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Objects/PPtr.h"

class Texture;

struct FlareElement {
    static constexpr const char* kTypeName = "FlareElement";
    uint32_t imageIndex = 0; // index of a cell in the texture's layout
    float position = 0;      // 0 at the light, 1 at the centre of the screen, and on along that line
    float size = 10;         // half the width, in hundredths of the light's view depth
    ColorRGBAf color = {1, 1, 1, 1};
    bool useLightColor = true;
    bool rotate = false; // to face the centre of the screen
    bool zoom = true;    // shrinks as the flare fades
    bool fade = true;

    template <class Kind> void Transfer(Kind& transfer);
};

/// The asset that says what a lens flare looks like: a row of quads out of one texture.
class Flare : public NamedObject {
    ENGINE_CLASS(Flare, NamedObject, 121)
public:
    enum TextureLayout : int {
        kOneLargeFourSmall,
        kOneLargeTwoMediumEightSmall,
        kOneImage, // from here on, grids of 1, 2, 3 and 4 cells each way
        kLastLayout = kOneImage + 3
    };

    Vector<FlareElement> elements;
    PPtr<Texture> flareTexture{InstanceID()};
    int textureLayout = kOneLargeFourSmall;
    bool useFog = true;

    /// A cell in texture space with v downwards, less half a texel where a neighbouring cell would bleed in.
    Rectf GetCell(uint32_t imageIndex, Vector2f halfTexel) const;

    void CheckConsistency() override;
};
