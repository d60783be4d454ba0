#pragma once
#include "Runtime/Audio/AudioBehaviour.h"
#include "Runtime/Core/MemberList.h"

/// The game is heard from its place, through the filters of its game object. Of several, the last to be enabled wins.
class AudioListener : public AudioBehaviour {
    ENGINE_CLASS(AudioListener, AudioBehaviour, 81)
public:
    void ApplyFilters();
    void OnDidAddComponent(Component*);
    void AwakeAfterLoad(AwakeMode mode) override;
    void Update() override;
    void ReleaseMainThreadResources() override { m_Node.Leave(); }

protected:
    void JoinManager() override;
    void LeaveManager() override; // its filters stay in the mix

private:
    friend class AudioManager;
    void Update3DAttributes();
    MemberList<AudioListener>::Node m_Node{this};
};
