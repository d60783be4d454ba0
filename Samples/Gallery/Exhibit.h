#pragma once
#include "Runtime/Core/List.h"
#include "Runtime/Objects/Behaviour.h"
#include "Samples/Gallery/Sight.h"

/// Something of the level that is seen in the gallery's large picture, where its transform is.
class Exhibit : public Behaviour {
    ENGINE_CLASS(Exhibit, Behaviour, 2001)
public:
    Sight GetSight() const { return Sight(m_Sight); }
    void SetSight(Sight sight) { m_Sight = int(sight); }

    static List<Exhibit>& GetAll();

protected:
    void JoinManager() override { GetAll().Add(m_Node); }
    void LeaveManager() override { m_Node.Leave(); }

private:
    int m_Sight = 0;
    List<Exhibit>::Node m_Node{this};
};
