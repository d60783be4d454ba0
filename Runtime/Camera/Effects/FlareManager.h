#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/PPtr.h"

class Camera;
class Flare;

struct FlareEntry {
    ColorRGBAf color;
    Vector3f position; // in the world; of a directional one, the direction in which its light shines
    PPtr<Flare> flare{InstanceID()};
    uint32_t layers = ~0u;       // of its owner
    uint32_t ignoreLayers = ~0u; // whose colliders don't hide it; on one of these it never shows
    float brightness = 0;
    float fadeSpeed = 3; // of its visibility, per second; it fades out at half of that
    bool directional = false;
    bool used = true;
};

/// The lens flares of all lights, and how visible each one is to each camera that has a FlareLayer. A ray from the
/// camera decides whether a flare fades in or out.
class FlareManager : public Labeled<MemLabel::Manager> {
public:
    static constexpr int kNoFlare = -1;
    int AddFlare(); // its handle
    void UpdateFlare(int handle, const FlareEntry& entry) { m_Flares[size_t(handle)] = entry; }
    void DeleteFlare(int handle) { m_Flares[size_t(handle)].used = false; }

    void AddCamera(InstanceID camera);
    void RemoveCamera(InstanceID camera);
    void RenderFlares(); // for the current camera

private:
    struct Viewer {
        InstanceID camera;
        Vector<float> visibility; // 0 to 1, parallel to the flares
    };
    void Update(const Camera& camera, Viewer& viewer) const;

    Vector<FlareEntry> m_Flares;
    Vector<Viewer> m_Viewers;
};

FlareManager& GetFlareManager(); // made on first use
void DestroyFlareManager();
