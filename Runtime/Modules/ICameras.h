#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Objects/ClassRegistry.h"

/// The cameras that draw on the screen, for textures, screenshots and grab passes.
class ICameras {
public:
    struct View {
        Rectf viewport; // in fractions of the window
        Matrix4x4f projection;
        bool hasOwnProjection = false; // set by a script, not derived from the camera's parameters
    };
    struct GrabSource {
        Rectf pixelRect;
        RectInt targetRect; // the camera's pixels within its render target
        Matrix4x4f projection;
        bool isHDR = false;
    };
    virtual ~ICameras() = default;
    virtual Rectf GetWindowRect() = 0; // in pixels
    virtual std::vector<InstanceID> GetCameras() = 0;
    virtual InstanceID GetCurrentCamera() { return 0; }       // the camera that is drawing; 0 for none
    virtual bool GetGrabSource(GrabSource&) { return false; } // for the current camera; false if there is none

    // These need a camera for which Has returns true.
    virtual bool Has(InstanceID camera) = 0;
    virtual View GetView(InstanceID camera) = 0;
    virtual void SetView(InstanceID camera, const View& view) = 0;
    virtual Rectf GetPixelRect(InstanceID camera) = 0;
    virtual bool IsOrthographic(InstanceID camera) = 0;
};
