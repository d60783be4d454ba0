#include "Runtime/Screenshot/SupersizedRendering.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Modules/ICameras.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Textures/Texture.h"
#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>

namespace {
/// Shifts all textures to finer mip levels, to match the larger picture. The destructor restores them.
class SharpTextures {
public:
    explicit SharpTextures(int factor) {
        SetGlobalAnisoLimits({16, 16}); // each texture takes them over with its bias
        for (Object* object : FindObjectsOfClass(Texture::kClassID)) {
            auto* texture = static_cast<Texture*>(object);
            const float bias = texture->GetSettings().mipBias;
            m_Biases.push_back({texture->GetInstanceID(), bias});
            if (texture->HasMipMap()) texture->SetMipMapBias(bias - 1 - std::log2(float(factor)));
        }
    }
    ~SharpTextures() {
        SetGlobalAnisoLimits(m_Limits);
        for (auto [id, bias] : m_Biases)
            if (Object* texture = InstanceIDMap::Find(id)) static_cast<Texture*>(texture)->SetMipMapBias(bias);
    }
    SharpTextures(const SharpTextures&) = delete;

private:
    Vector<std::pair<InstanceID, float>> m_Biases;
    const AnisoLimits m_Limits = GetGlobalAnisoLimits();
};

class ShiftedCameras {
public:
    ShiftedCameras() {
        if (!m_Cameras) return;
        for (InstanceID camera : m_Cameras->GetCameras()) m_Views.push_back({camera, m_Cameras->GetView(camera)});
    }
    ~ShiftedCameras() {
        for (const auto& [camera, view] : m_Views)
            if (m_Cameras->Has(camera)) m_Cameras->SetView(camera, view);
    }
    ShiftedCameras(const ShiftedCameras&) = delete;

    /// Offsets every camera's original view by fractions of a pixel.
    void Shift(float x, float y) {
        for (const auto& [camera, view] : m_Views) {
            if (!m_Cameras->Has(camera)) continue;
            m_Cameras->SetView(camera, view); // scripts may have changed it while the last tile was drawn
            const Rectf pixels = m_Cameras->GetPixelRect(camera);
            const float dx = x / (pixels.width * 0.5f), dy = y / (pixels.height * 0.5f);
            ICameras::View shifted = m_Cameras->GetView(camera);
            shifted.hasOwnProjection = true;
            if (m_Cameras->IsOrthographic(camera)) {
                shifted.projection.Get(0, 3) -= dx;
                shifted.projection.Get(1, 3) -= dy;
            } else {
                shifted.projection.Get(0, 2) += dx;
                shifted.projection.Get(1, 2) += dy;
            }
            m_Cameras->SetView(camera, shifted);
        }
    }

private:
    ICameras* const m_Cameras = GetICameras();
    Vector<std::pair<InstanceID, ICameras::View>> m_Views;
};

void RenderScene() {
    gPlayerLoopCallbacks.prepareCameraCanvases(); // drawing has released those that were prepared for the frame
    gPlayerLoopCallbacks.renderOffscreenCameras();
    gPlayerLoopCallbacks.renderOnscreenCameras();
    gPlayerLoopCallbacks.repaintGUI();
    gPlayerLoopCallbacks.renderOverlayCanvases();
}

/// Spreads a tile's pixels over the result, `factor` pixels apart.
void Weave(const ImageView& tile, int column, int row, int factor, const ImageView& result) {
    for (int y = 0; y < tile.height; ++y) {
        const uint8_t* from = tile.GetPixel(0, y);
        uint8_t* to = result.GetPixel(column, y * factor + row);
        for (int x = 0; x < tile.width; ++x, from += 4, to += 4 * factor) memcpy(to, from, 4);
    }
}
} // namespace

ImageBuffer RenderSupersized(const RectInt& part, int factor) {
    if (factor > INT_MAX / 4 / std::max({part.width, part.height, 1})) return {}; // a row's bytes must fit an int
    ImageBuffer result(part.width * factor, part.height * factor, RGBA32), tile(part.width, part.height, RGBA32);
    if (!result.pixels || !tile.pixels) return {};
    GfxDevice& device = GetGfxDevice();
    SharpTextures textures(factor);
    ShiftedCameras cameras;
    for (int row = 0; row < factor; ++row)
        for (int column = 0; column < factor; ++column) {
            cameras.Shift(float(column) / float(factor) - 0.5f, float(row) / float(factor) - 0.5f);
            device.BeginFrame(); // otherwise each image effect begins one, which clears the screen
            RenderScene();
            device.CaptureScreenshot(part.x, part.y, part.width, part.height, tile.pixels);
            device.EndFrame();
            Weave(tile, column, row, factor, result);
        }
    return result;
}
