#pragma once
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/Managers/GameManager.h"

/// A level's glows around lights: one strip of octagons that face the camera, drawn among the transparent objects.
/// A handle is valid only for the manager that gave it.
class HaloManager : public LevelGameManager, public CameraRenderable {
    ENGINE_CLASS(HaloManager, LevelGameManager, 127)
public:
    int AddHalo(); // returns its handle, 1 or more
    void UpdateHalo(int handle, ColorRGBA32 color, uint32_t layers, const Vector3f& position, float size);
    void DeleteHalo(int handle);

    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    void RenderRenderable(const CullResults& results) override;

private:
    struct Halo {
        Vector3f position; // in world space
        ColorRGBA32 color = {0, 0, 0, 255};
        float size = 1; // half the halo's width
        int handle = 0;
        uint32_t layers = 1;
    };
    Vector<Halo> m_Halos; // by ascending handle
};

/// Null between levels.
inline HaloManager* GetHaloManager() { return GetManagerInSlot<HaloManager>(ManagerSlot::HaloManager); }
