#pragma once
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Physics/RaycastHit2D.h"

namespace UlmarEngine {

/// Sends mouse messages to the scripts of the game object whose collider or GUI element is under the pointer:
/// OnMouseEnter, then OnMouseOver in every frame, then OnMouseExit; OnMouseDown, then OnMouseDrag in every frame, then
/// OnMouseUp, wherever the pointer is by then, preceded by OnMouseClick if it is still over the object. A rigid body
/// gets the messages of its colliders. Objects on layer 2 get none.
class SendMouseEvents {
public:
    static void Describe(Description<SendMouseEvents>& type);

private:
    static constexpr int32_t m_HitIndexGUI = 0, m_HitIndexPhysics3D = 1, m_HitIndexPhysics2D = 2, kHitKinds = 3;
    struct HitInfo { // no hit if either is null, for example because the target was destroyed
        Ref<GameObject> target;
        Ref<Camera> camera;
        void SendMessage(const String& name) const;
        static bool Compare(const HitInfo& lhs, const HitInfo& rhs) {
            return lhs.target == rhs.target && lhs.camera == rhs.camera;
        }
        explicit operator bool() const { return target && camera; }
    };

    /// Called by name from the engine in every frame. If the GUI uses the mouse, no object is under the pointer.
    static void DoSendMouseEvents(int32_t mouseUsed, int32_t skipRTCameras);
    static void FindHits(const Ref<Camera>& camera, const Vector3& mousePosition);
    static void SendEvents(int32_t i, const HitInfo& hit);

    static inline HitInfo m_LastHit[kHitKinds], m_MouseDownHit[kHitKinds], m_CurrentHit[kHitKinds];
    // Reused, so that a frame allocates nothing.
    static inline Array<RaycastHit2D> m_MouseRayHits2D{RaycastHit2D()};
    static inline Array<Ref<Camera>> m_Cameras;
};

} // namespace UlmarEngine
