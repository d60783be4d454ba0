#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/Filters/AudioFilter.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void AudioListener::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(AudioListener)

void AudioListener::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (IsActive() && mode & kAwakeFromFile) StartAt({}); // a level begins at rest
}

void AudioListener::JoinManager() {
    AudioManager* manager = GetAudioManagerIfExists();
    if (!manager) return;
    StartAt(manager->GetListenerVelocity()); // a cut between a racing car's cameras must not bend its pitch
    manager->AddListener(*this);
    Update3DAttributes();
    ApplyFilters();
}

void AudioListener::LeaveManager() { AudioManager::RemoveListener(*this); }

void AudioListener::Update() {
    Super::Update();
    Update3DAttributes();
}

void AudioListener::Update3DAttributes() {
    const Transform& transform = *GetGameObject()->GetTransform();
    GetAudioManager().UpdateListenerAttributes(GetPosition(), GetVelocity(), transform.TransformDirection({0, 1, 0}),
                                               transform.TransformDirection({0, 0, 1}));
}

void AudioListener::OnDidAddComponent(Component*) {
    if (IsActiveAndEnabled()) ApplyFilters();
}

void AudioListener::ApplyFilters() {
    if (GetSoundSystem()) AddFiltersTo(GetAudioManager().GetGroup(false, true), *GetGameObject());
}
