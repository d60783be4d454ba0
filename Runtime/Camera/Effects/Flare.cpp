#include "Runtime/Camera/Effects/Flare.h"
#include "Runtime/Textures/Texture.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void FlareElement::Transfer(Kind& transfer) {
    transfer.Transfer(imageIndex, "m_ImageIndex");
    transfer.Transfer(position, "m_Position");
    transfer.Transfer(size, "m_Size");
    transfer.Transfer(color, "m_Color");
    transfer.Transfer(useLightColor, "m_UseLightColor");
    transfer.Transfer(rotate, "m_Rotate");
    transfer.Transfer(zoom, "m_Zoom");
    transfer.Transfer(fade, "m_Fade");
}

template <class Kind> void Flare::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(flareTexture, "m_FlareTexture");
    transfer.Transfer(textureLayout, "m_TextureLayout");
    transfer.Transfer(elements, "m_Elements");
    transfer.Transfer(useFog, "m_UseFog");
    transfer.Align();
}
IMPLEMENT_TRANSFER(Flare)

void Flare::CheckConsistency() {
    constexpr size_t kMostElements = 65536 / 4 - 1; // their quads share one chunk with 16-bit indices
    Super::CheckConsistency();
    textureLayout = std::clamp<int>(textureLayout, kOneLargeFourSmall, kLastLayout);
    if (elements.size() > kMostElements) elements.resize(kMostElements);
}

static Rectf GetGridCell(const Rectf& first, uint32_t columns, uint32_t index, Vector2f inset) {
    return {first.x + first.width * float(index % columns) + inset.x,
            first.y + first.height * float(index / columns) + inset.y, first.width - 2 * inset.x,
            first.height - 2 * inset.y};
}

Rectf Flare::GetCell(uint32_t imageIndex, Vector2f halfTexel) const {
    if (textureLayout == kOneLargeFourSmall)
        return imageIndex == 0 ? GetGridCell({0, 0, 1, 0.5f}, 1, 0, halfTexel)
                               : GetGridCell({0, 0.5f, 0.5f, 0.25f}, 2, imageIndex - 1, halfTexel);
    if (textureLayout == kOneLargeTwoMediumEightSmall) {
        constexpr Rectf kLargerCells[] = {{0, 0, 1, 0.5f}, {0, 0.5f, 0.5f, 0.25f}, {0, 0.75f, 0.5f, 0.25f}};
        constexpr auto kLargerCount = uint32_t(std::size(kLargerCells));
        if (imageIndex >= kLargerCount)
            return GetGridCell({0.5f, 0.5f, 0.25f, 0.125f}, 2, imageIndex - kLargerCount, halfTexel);
        const Rectf& cell = kLargerCells[imageIndex];
        return {cell.x, cell.y, cell.width - halfTexel.x, cell.height - halfTexel.y};
    }
    const auto side = uint32_t(textureLayout - kOneImage + 1);
    return GetGridCell({0, 0, 1 / float(side), 1 / float(side)}, side, imageIndex, halfTexel);
}
