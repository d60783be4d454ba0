#pragma once
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Physics/RaycastHit2D.h"

namespace UlmarEngine {

/// Tells the scripts of a game object what the mouse does to it, or to its collider or GUI element, by messages:
/// OnMouseEnter, then OnMouseOver in every frame, then OnMouseExit; OnMouseDown, then OnMouseDrag in every frame, then
/// OnMouseUp, wherever the mouse is by then, and before that OnMouseClick if it is still there. A rigid body hears
/// for its colliders. Objects on layer 2 hear nothing.
class SendMouseEvents {
public:
    static void Describe(Description<SendMouseEvents>& type);

private:
    static constexpr int32_t m_HitIndexGUI = 0, m_HitIndexPhysics3D = 1, m_HitIndexPhysics2D = 2, kHitKinds = 3;
    struct HitInfo { // empty when either is null, as when the target was destroyed
        Ref<GameObject> target;
        Ref<Camera> camera;
        void SendMessage(const String& name) const;
        static bool Compare(const HitInfo& lhs, const HitInfo& rhs) {
            return lhs.target == rhs.target && lhs.camera == rhs.camera;
        }
        explicit operator bool() const { return target && camera; }
    };

    /// The engine calls it by name in every frame. While its GUI uses the mouse, nothing else is under that.
    static void DoSendMouseEvents(int32_t mouseUsed, int32_t skipRTCameras);
    static void FindHits(const Ref<Camera>& camera, const Vector3& mousePosition);
    static void SendEvents(int32_t i, const HitInfo& hit);

    static inline HitInfo m_LastHit[kHitKinds], m_MouseDownHit[kHitKinds], m_CurrentHit[kHitKinds];
    // Kept, so that a frame takes no memory.
    static inline Array<RaycastHit2D> m_MouseRayHits2D{RaycastHit2D()};
    static inline Array<Ref<Camera>> m_Cameras;
};

} // namespace UlmarEngine
