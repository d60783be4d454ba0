#pragma once
#include "Runtime/Core/List.h"
#include "Runtime/Objects/Behaviour.h"

/// Covers the screen with the gallery, whose large picture shows the level. Only while nothing else draws there: it is
/// for the time before cameras.
class Gallery : public Behaviour {
    ENGINE_CLASS(Gallery, Behaviour, 2002)
public:
    bool isEvening = false;

    static void DrawAll();

protected:
    void JoinManager() override;
    void LeaveManager() override { m_Node.Leave(); }

private:
    List<Gallery>::Node m_Node{this};
};

void RegisterGallery();
