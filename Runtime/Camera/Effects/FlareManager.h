#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/PPtr.h"

class Camera;
class Flare;

struct FlareEntry {
    ColorRGBAf color;
    Vector3f position; // in world space; for a directional light, the direction in which it shines
    PPtr<Flare> flare{InstanceID()};
    uint32_t layers = ~0u;       // the layer of its owner, as a mask
    uint32_t ignoreLayers = ~0u; // colliders on these don't hide the flare; an owner on one of them never shows it
    float brightness = 0;
    float fadeSpeed = 3; // visibility gained in a second; it is lost half as fast
    bool directional = false;
    bool used = true;
};

/// The lens flares of all lights, and how visible each one is to each camera that has a FlareLayer. A ray from the
/// camera decides whether a flare fades in or out.
class FlareManager : public Labeled<MemLabel::Manager> {
public:
    static constexpr int kNoFlare = -1;
    int AddFlare(); // returns its handle
    void UpdateFlare(int handle, const FlareEntry& entry) { m_Flares[size_t(handle)] = entry; }
    void DeleteFlare(int handle) { m_Flares[size_t(handle)].used = false; }

    void AddCamera(InstanceID camera);
    void RemoveCamera(InstanceID camera);
    void RenderFlares(); // for the current camera

private:
    struct Viewer {
        InstanceID camera;
        Vector<float> visibility; // 0 to 1, for each entry of m_Flares
    };
    void Update(const Camera& camera, Viewer& viewer) const;

    Vector<FlareEntry> m_Flares;
    Vector<Viewer> m_Viewers;
};

FlareManager& GetFlareManager(); // made on first use
void DestroyFlareManager();
