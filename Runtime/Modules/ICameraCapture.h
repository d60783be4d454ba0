#pragma once
#include <memory>
#include <string>
#include <vector>

class WebCamTexture;

/// One of the device's cameras, at work for a texture until it is destroyed.
class CameraCapture {
public:
    virtual ~CameraCapture() = default;
    /// From now on WebCamTexture::SetNativeTexture gets every frame, on the main thread.
    virtual void Start() = 0;
    virtual void Pause() = 0;

    // The last frame, 0 x 0 before the first.
    virtual void GetFrameSize(int& width, int& height) = 0;
    virtual void ReadToMemory(void* bgra, int width, int height) = 0; // that size; the lowest row comes first
    virtual bool IsFlipped() = 0;                                     // its texture, upside down
    virtual int GetRotation() = 0;                                    // degrees, by how the device is held
};

/// What camera textures ask of the application's shell.
class ICameraCapture {
public:
    struct Device {
        std::string name;
        bool isFrontFacing = false; // towards the user
    };
    virtual ~ICameraCapture() = default;
    virtual std::vector<Device> EnumerateDevices() = 0;
    /// The camera does what comes closest to the wishes. Null when it can't be used.
    virtual std::unique_ptr<CameraCapture> Create(int deviceIndex, int width, int height, int framesPerSecond,
                                                  WebCamTexture& texture) = 0;
    virtual bool HasTextureCache() = 0; // frames can become textures without a copy in memory
};
