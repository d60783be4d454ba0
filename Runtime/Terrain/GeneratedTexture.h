#pragma once
#include "Runtime/Terrain/OwnedObject.h"

class Texture2D;

/// A hidden, clamped texture that a terrain's asset computes. The loading thread may create and fill it; it gets an
/// instance ID only when the main thread registers it.
class GeneratedTexture {
public:
    GeneratedTexture() = default;
    ~GeneratedTexture() { Release(); }

    Texture2D* Get() const;
    Texture2D& GetOrCreate();
    bool IsUnregistered() const { return m_Unregistered; }

    // Main thread only
    void Upload(); // also registers it on first use
    void Release();

private:
    void Register();

    Texture2D* m_Unregistered = nullptr;
    OwnedObject<Texture2D> m_Registered;
};

/// Returns false on other threads than the main one for textures that aren't readable, as the main thread may free
/// their pixels at any time.
bool CanReadPixelsOnThisThread(const Texture2D& texture);
