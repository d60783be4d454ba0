#pragma once
#include <memory>
#include <string>
#include <vector>

class WebCamTexture;

/// Captures frames of one of the device's cameras for a texture. Destroying it releases the camera.
class CameraCapture {
public:
    virtual ~CameraCapture() = default;
    /// Starts passing every frame to WebCamTexture::SetNativeTexture, on the main thread.
    virtual void Start() = 0;
    virtual void Pause() = 0;

    // These describe the last frame. Its size is 0 x 0 before the first.
    virtual void GetFrameSize(int& width, int& height) = 0;
    virtual void ReadToMemory(void* bgra, int width, int height) = 0; // takes the frame's size; lowest row first
    virtual bool IsFlipped() = 0;                                     // whether its texture is upside down
    virtual int GetRotation() = 0;                                    // degrees that turn it upright
};

/// Gives textures access to the device's cameras. The application's shell implements it.
class ICameraCapture {
public:
    struct Device {
        std::string name;
        bool isFrontFacing = false; // towards the user
    };
    virtual ~ICameraCapture() = default;
    virtual std::vector<Device> EnumerateDevices() = 0;
    /// Opens a camera in the mode that is closest to the requested size and rate. Null if it can't be used.
    virtual std::unique_ptr<CameraCapture> Create(int deviceIndex, int width, int height, int framesPerSecond,
                                                  WebCamTexture& texture) = 0;
    virtual bool HasTextureCache() = 0; // whether frames can become textures without a copy in memory
};
