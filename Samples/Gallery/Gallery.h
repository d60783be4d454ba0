#pragma once
#include "Runtime/Core/List.h"
#include "Runtime/Objects/Behaviour.h"
#include "Samples/Gallery/Hour.h"

/// Covers the screen with the gallery, whose large picture shows the level. Only while nothing else draws there: it is
/// for the time before cameras.
class Gallery : public Behaviour {
    ENGINE_CLASS(Gallery, Behaviour, 2002)
public:
    void SetHour(Hour hour) { m_Hour = int(hour); } // in the large picture
    static void DrawAll();

protected:
    void JoinManager() override;
    void LeaveManager() override { m_Node.Leave(); }

private:
    int m_Hour = int(Hour::Noon);
    List<Gallery>::Node m_Node{this};
};

void RegisterGallery();
