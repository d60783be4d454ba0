#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// A sound. The two callbacks are meant for sounds that a script synthesises. The engine plays stored and downloaded
/// sounds only, and calls neither.
class AudioClip : public Object {
public:
    static void Describe(Description<AudioClip>& type);

    using PCMReaderCallback = Delegate<void(Array<float>& data)>; ///< fills all of the array with samples
    using PCMSetPositionCallback = Delegate<void(int32_t position)>;
    PCMReaderCallback m_PCMReaderCallback;
    PCMSetPositionCallback m_PCMSetPositionCallback; ///< sets the position of the next samples

private:
    // Called by name.
    void InvokePCMReaderCallback_Internal(Array<float>& data);
    void InvokePCMSetPositionCallback_Internal(int32_t position);
};

} // namespace UlmarEngine
