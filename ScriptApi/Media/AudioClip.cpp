/*
 * Gives the engine two methods to call by name, which pass their argument on to a script's
 * callback if one is set.
 */
#include "ScriptApi/Media/AudioClip.h"

namespace UlmarEngine {

void AudioClip::Describe(Description<AudioClip>& type) {
    type.Class<Object>("UlmarEngine.AudioClip");
    type.Method("InvokePCMReaderCallback_Internal", &AudioClip::InvokePCMReaderCallback_Internal);
    type.Method("InvokePCMSetPositionCallback_Internal", &AudioClip::InvokePCMSetPositionCallback_Internal);
}
void AudioClip::InvokePCMReaderCallback_Internal(Array<float>& data) {
    // Without a callback, the array stays just as the caller passed it.
    if (m_PCMReaderCallback != nullptr) m_PCMReaderCallback(data);
}
void AudioClip::InvokePCMSetPositionCallback_Internal(int32_t position) {
    if (m_PCMSetPositionCallback != nullptr) m_PCMSetPositionCallback(position);
}

} // namespace UlmarEngine
