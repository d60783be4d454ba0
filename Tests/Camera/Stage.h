#pragma once
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include <functional>
#include <gmock/gmock.h>

// Pixels, as 0xAABBGGRR
constexpr uint32_t kBlack = 0xFF000000, kRed = 0xFF0000FF, kGreen = 0xFF00FF00, kBlue = 0xFFFF0000;
constexpr uint32_t kYellow = kRed | kGreen, kWhite = kYellow | kBlue;

using Log = std::vector<std::string>;

/// The real player on an empty level and a screen of 64 x 64 pixels, for a test to put things on.
class Stage : public PackedGame {
public:
    explicit Stage(int api = 3);

    /// A camera at the origin that clears to blue, and sees 2 x 2 units at a distance of 1.
    Camera& AddCamera(const char* name = "Camera");
    /// An unlit square that faces the camera.
    Renderer& AddQuad(const char* name, const Vector3f& position, uint32_t color = kRed, float size = 1);
    Material* MakeColor(uint32_t color, const char* tags = "");
    uint32_t GetCenter() { return GetPixel(32, 32); }

    /// Adds a script that notes each message of rendering in the log, as "name.OnPreCull", and then runs the reaction.
    void Watch(Component& beside, std::function<void(const std::string& message)> reaction = {});
    Log TakeLog();

    enum FilterKind { kFinalFilter, kOpaqueFilter, kToLDRFilter };
    using FilterFunction = std::function<void(RenderTexture* source, RenderTexture* destination)>;
    Behaviour& AddFilter(Camera& camera, FilterKind kind, FilterFunction function); // a script's OnRenderImage
};

inline Transform& GetTransform(Component& component) { return *component.GetGameObject()->GetTransform(); }
