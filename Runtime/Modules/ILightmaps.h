#pragma once

class Object;

/// What the player asks of lightmaps when it adds one level to another. Settings are objects of the class
/// LightmapSettings.
class ILightmaps {
public:
    virtual ~ILightmaps() = default;
    virtual int GetMode(Object& settings) = 0; // 0 single, 1 dual, 2 directional, 3 RNM
    virtual int GetCount(Object& settings) = 0;
    virtual void Append(Object& settings, Object& loaded) = 0;
    virtual void ShiftLightmapIndex(Object& renderer, int offset) = 0; // if it uses a lightmap
};
