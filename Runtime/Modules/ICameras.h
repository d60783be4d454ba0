#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Objects/ClassRegistry.h"

/// What textures, screenshots and grab passes ask of the cameras that draw on the screen.
class ICameras {
public:
    struct View {
        Rectf viewport; // in the window, whose sides are 1
        Matrix4x4f projection;
        bool hasOwnProjection = false; // a script set it; otherwise the camera makes it from its parameters
    };
    struct GrabSource {
        Rectf pixelRect;
        RectInt targetRect; // the camera's pixels in what it draws into
        Matrix4x4f projection;
        bool isHDR = false;
    };
    virtual ~ICameras() = default;
    virtual Rectf GetWindowRect() = 0; // pixels
    virtual std::vector<InstanceID> GetCameras() = 0;
    virtual InstanceID GetCurrentCamera() { return 0; }       // the one that is drawing; 0 for none
    virtual bool GetGrabSource(GrabSource&) { return false; } // of that one; false for none

    // Of a camera that is still there: Has tells.
    virtual bool Has(InstanceID camera) = 0;
    virtual View GetView(InstanceID camera) = 0;
    virtual void SetView(InstanceID camera, const View& view) = 0;
    virtual Rectf GetPixelRect(InstanceID camera) = 0;
    virtual bool IsOrthographic(InstanceID camera) = 0;
};
