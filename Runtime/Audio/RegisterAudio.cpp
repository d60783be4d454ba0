#include "Runtime/Audio/RegisterAudio.h"
#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioModule.h"
#include "Runtime/Audio/AudioReverbZone.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Audio/Filters/AudioChorusFilter.h"
#include "Runtime/Audio/Filters/AudioDistortionFilter.h"
#include "Runtime/Audio/Filters/AudioEchoFilter.h"
#include "Runtime/Audio/Filters/AudioHighPassFilter.h"
#include "Runtime/Audio/Filters/AudioLowPassFilter.h"
#include "Runtime/Audio/Filters/AudioReverbFilter.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"

static void RegisterAudioClasses() {
    ClassRegistry::AddClass<AudioClip>();
    ClassRegistry::AddAbstractClass<AudioBehaviour>();
    ClassRegistry::AddClass<AudioListener>();
    ClassRegistry::AddClass<AudioSource>();
    ClassRegistry::AddClass<AudioReverbZone>();
    ClassRegistry::AddAbstractClass<AudioFilter>();
    ClassRegistry::AddClass<AudioChorusFilter>();
    ClassRegistry::AddClass<AudioDistortionFilter>();
    ClassRegistry::AddClass<AudioEchoFilter>();
    ClassRegistry::AddClass<AudioHighPassFilter>();
    ClassRegistry::AddClass<AudioLowPassFilter>();
    ClassRegistry::AddClass<AudioReverbFilter>();
}

void RegisterAudio() {
    AddClassRegistrationCallbacks(
        AudioManager::kClassID, ClassRegistry::AddClass<AudioManager>, [] { SetIAudio(&GetAudioModule()); }, nullptr,
        [] { SetIAudio(nullptr); });
    RegisterAudioClasses();
    AddClassMessageHandler<AudioSource, &AudioSource::OnDidAddComponent>(kOnDidAddComponent);
    AddClassMessageHandler<AudioListener, &AudioListener::OnDidAddComponent>(kOnDidAddComponent);
}
