#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// A sound. A script can make one up while it plays, through the two callbacks.
class AudioClip : public Object {
public:
    static void Describe(Description<AudioClip>& type);

    using PCMReaderCallback = Delegate<void(Array<float>& data)>; ///< fills all of the array with samples
    using PCMSetPositionCallback = Delegate<void(int32_t position)>;
    PCMReaderCallback m_PCMReaderCallback;
    PCMSetPositionCallback m_PCMSetPositionCallback; ///< the next samples are those from there on

private:
    // The engine calls these by name.
    void InvokePCMReaderCallback_Internal(Array<float>& data);
    void InvokePCMSetPositionCallback_Internal(int32_t position);
};

} // namespace UlmarEngine
