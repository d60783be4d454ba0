#include "Runtime/Physics2D/Contacts/ContactMessages2D.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Rigidbody2D.h"

using enum ContactPair2D::State;

bool IsStayHeard(const ContactPair2D& pair) {
    auto hears = [&](const Component* component) {
        if (!component) return false;
        const GameObject& target = *component->GetGameObject();
        return pair.isTrigger ? target.HasMessageReceiver(kOnTriggerStay2D)
                              : target.HasMessageReceiver(kOnCollisionStay2D);
    };
    return hears(pair.a.rigidbody) || hears(pair.a.collider) || hears(pair.b.rigidbody) || hears(pair.b.collider);
}

void SendContactMessage(ContactPair2D& report, bool changeStopsCallbacks) {
    const auto& trigger = report.state == kEntered  ? kOnTriggerEnter2D
                          : report.state == kExited ? kOnTriggerExit2D
                                                    : kOnTriggerStay2D;
    const auto& collision = report.state == kEntered  ? kOnCollisionEnter2D
                            : report.state == kExited ? kOnCollisionExit2D
                                                      : kOnCollisionStay2D;

    auto sendToSide = [&](const ContactPair2D::Side& own, const ContactPair2D::Side& other) {
        report.isViewOfA = &own == &report.a;
        auto send = [&](GameObject& target) {
            if (changeStopsCallbacks && report.hasChanged) return;
            if (report.isTrigger)
                target.SendMessage(trigger(other.collider));
            else
                target.SendMessage(collision(&report));
        };
        GameObject* ofRigidbody = own.rigidbody ? own.rigidbody->GetGameObject() : nullptr;
        if (ofRigidbody) send(*ofRigidbody);
        if (own.collider->GetGameObject() != ofRigidbody) send(*own.collider->GetGameObject());
    };
    sendToSide(report.a, report.b);
    sendToSide(report.b, report.a);
}
