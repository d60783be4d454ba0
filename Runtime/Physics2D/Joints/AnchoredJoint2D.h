#pragma once
#include "Runtime/Physics2D/Joints/Joint2D.h"

/// A joint between one point of each body.
class AnchoredJoint2D : public Joint2D {
    ENGINE_CLASS(AnchoredJoint2D, Joint2D, 229)
public:
    void SetAnchor(Vector2f anchor);          // in the game object's space
    void SetConnectedAnchor(Vector2f anchor); // in the connected body's space, or without one in the world's

    void CheckConsistency() override;

protected:
    /// Adds the anchors and creates the joint, unless they or one of the definition's other numbers are not finite.
    void CreateAnchored(auto& definition, std::initializer_list<float> numbers) {
        if (GetLocalAnchors(definition.localAnchorA, definition.localAnchorB) && AreFinite(numbers))
            FinalizeCreateJoint(definition);
    }

private:
    bool GetLocalAnchors(Vector2f& onA, Vector2f& onB) const;
    static bool AreFinite(std::initializer_list<float> numbers);

    Vector2f m_Anchor, m_ConnectedAnchor;
};
