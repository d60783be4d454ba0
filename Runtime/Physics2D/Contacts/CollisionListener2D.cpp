#include "Runtime/Physics2D/Contacts/CollisionListener2D.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Contacts/ContactMessages2D.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Physics2DSettings.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Solver2D/Base/BlockAllocator.h"
#include "Runtime/Solver2D/Dynamics/Contact.h"
#include <cassert>
#include <sparsehash/dense_hash_map>

using enum ContactPair2D::State;

/// A pair's entry in the table. The solver's touching contacts point to it, so it is erased only when none is left.
struct CollisionListener2D::Record : ContactPair2D, Solver2D::Linked<Record> {
    ContactPairEdge2D colliderEdges[2], rigidbodyEdges[2]; // the pair's entries in the lists of sides A and B
    bool isWatched = false;
};

struct CollisionListener2D::PairTable : Labeled<MemLabel::Physics> {
    using Key = std::pair<InstanceID, InstanceID>; // the lower ID first
    static Key MakeKey(const Collider2D& a, const Collider2D& b) {
        return std::minmax({a.GetInstanceID(), b.GetInstanceID()});
    }
    /// Messages go out in the table's order, so games can tell when this changes.
    struct Hash {
        size_t operator()(const Key& key) const {
            const uint32_t low = key.first, high = key.second;
            uint32_t mixed = low + (low << 12) + 0x7ed55d16;
            mixed = mixed ^ high ^ (mixed >> 19) ^ 0xc761c23c;
            mixed = mixed + (mixed << 5);
            return (mixed + 0xe9f8cc1d) ^ ((mixed + 0x165667b1) << 9);
        }
    };

    google::dense_hash_map<Key, Record*, Hash> records;
    Solver2D::LinkedList<Record> watched; // the pairs that may have something to report
    Solver2D::BlockAllocator allocator;
};

CollisionListener2D::CollisionListener2D() : m_Table(std::make_unique<PairTable>()) {
    m_Table->records.set_empty_key({0, 0});
    m_Table->records.set_deleted_key({-1, -1}); // never a real key, as no collider touches itself
}

CollisionListener2D::~CollisionListener2D() = default;

void CollisionListener2D::Link(Record& record) {
    for (int i : {0, 1}) {
        const ContactPair2D::Side& side = i == 0 ? record.a : record.b;
        record.colliderEdges[i].pair = record.rigidbodyEdges[i].pair = &record;
        side.collider->m_ContactPairs.PushFront(record.colliderEdges[i]);
        if (side.rigidbody) side.rigidbody->m_ContactPairs.PushFront(record.rigidbodyEdges[i]);
    }
}

void CollisionListener2D::Unlink(Record& record) {
    for (int i : {0, 1}) {
        const ContactPair2D::Side& side = i == 0 ? record.a : record.b;
        side.collider->m_ContactPairs.Remove(record.colliderEdges[i]);
        if (side.rigidbody) side.rigidbody->m_ContactPairs.Remove(record.rigidbodyEdges[i]);
    }
}

void CollisionListener2D::Erase(ContactPair2D& pair) {
    Record& record = static_cast<Record&>(pair);
    Unlink(record);
    if (record.isWatched) m_Table->watched.Remove(record);
    m_Table->records.erase(PairTable::MakeKey(*pair.a.collider, *pair.b.collider));
    m_Table->allocator.Delete(&record);
}

/// Every change of a pair calls this, as only watched pairs are reported.
void CollisionListener2D::Watch(ContactPair2D& pair) {
    Record& record = static_cast<Record&>(pair);
    if (!std::exchange(record.isWatched, true)) m_Table->watched.PushFront(record);
}

// ---- during a step

static ContactPair2D::Side MakeSide(const Solver2D::Fixture& fixture) {
    return {static_cast<Rigidbody2D*>(fixture.GetBody().GetUserData()),
            static_cast<Collider2D*>(fixture.GetUserData())};
}

static bool IsTouching(const ContactPair2D& pair) { return pair.state == kEntered || pair.state == kStaying; }

void CollisionListener2D::BeginContact(Solver2D::Contact& contact) {
    ContactPair2D fresh;
    fresh.a = MakeSide(contact.GetFixtureA());
    fresh.b = MakeSide(contact.GetFixtureB());
    fresh.touchCount = 1;
    fresh.isTrigger = contact.HasSensor();
    fresh.isStayHeard = IsStayHeard(fresh);

    Record*& record = m_Table->records[PairTable::MakeKey(*fresh.a.collider, *fresh.b.collider)];
    if (record && IsTouching(*record)) {
        ++record->touchCount;
    } else {
        // A pair that parts and meets again between two reports stays: a second Enter without an Exit would upset
        // scripts that count.
        if (record && record->state != kDropped) {
            fresh.state = kStaying;
            fresh.isReported = record->isReported;
        }
        if (record)
            Unlink(*record);
        else
            record = m_Table->allocator.New<Record>();
        static_cast<ContactPair2D&>(*record) = fresh;
        Link(*record);
        Watch(*record);
    }
    contact.userData = static_cast<ContactPair2D*>(record);
}

void CollisionListener2D::EndContact(Solver2D::Contact& contact) {
    auto* pair = static_cast<ContactPair2D*>(std::exchange(contact.userData, nullptr));
    if (!pair || --pair->touchCount > 0) return;
    Watch(*pair);
    auto isThere = [](const Collider2D* collider) { return collider->IsActive() && collider->IsEnabled(); };
    if (!isThere(pair->a.collider) || !isThere(pair->b.collider)) pair->state = kDropped;
    if (pair->state == kDropped || pair->state == kChanged) return;
    if (pair->isReported)
        pair->state = kExited;
    else
        Erase(*pair); // a touch within one step is not reported
}

/// Whether a body goes where its carrier goes, as one that is held in a hand. It would push the carrier on and on.
static bool IsCarried(const Rigidbody2D* body, const Rigidbody2D* carrier) {
    return body && carrier && body->IsKinematic() &&
           body->GetGameObject()->GetTransform()->IsSelfOrDescendantOf(*carrier->GetGameObject()->GetTransform());
}

void CollisionListener2D::PreSolve(Solver2D::Contact& contact, const Solver2D::Manifold&) {
    auto& pair = *static_cast<ContactPair2D*>(contact.userData);
    if (IsCarried(pair.a.rigidbody, pair.b.rigidbody) || IsCarried(pair.b.rigidbody, pair.a.rigidbody))
        contact.SetEnabled(false); // they touch, and don't push each other
    // Between two colliders of several fixtures, not every contact has them in the same order.
    const float sign = contact.GetFixtureA().GetUserData() == pair.a.collider ? 1 : -1;
    pair.pointCount = contact.GetManifold().pointCount;
    pair.manifold = contact.GetWorldManifold();
    pair.manifold.normal *= sign;
    const Vector2f point = pair.manifold.points[0];
    pair.relativeVelocity = sign * (contact.GetBodyB().GetVelocityAt(point) - contact.GetBodyA().GetVelocityAt(point));
}

void CollisionListener2D::BodyWoke(Solver2D::Body& body) {
    auto* rigidbody = static_cast<Rigidbody2D*>(body.GetUserData());
    if (!rigidbody) return;
    for (ContactPairEdge2D& edge : rigidbody->m_ContactPairs)
        if (edge.pair->isStayHeard) Watch(*edge.pair);
    GetPhysics2DManager().RigidbodyWoke(*rigidbody);
}

// ---- between steps

void CollisionListener2D::UpdateAudiences(const ContactPairList2D& pairs) {
    for (ContactPairEdge2D& edge : pairs) {
        edge.pair->isStayHeard = IsStayHeard(*edge.pair);
        GetPhysics2DManager().GetListener().Watch(*edge.pair);
    }
}

static bool IsAbout(const ContactPair2D& pair, const void* colliderOrRigidbody) {
    return pair.a.collider == colliderOrRigidbody || pair.a.rigidbody == colliderOrRigidbody ||
           pair.b.collider == colliderOrRigidbody || pair.b.rigidbody == colliderOrRigidbody;
}

void CollisionListener2D::NoteChange(const void* colliderOrRigidbody) {
    for (ContactPair2D& report : m_Reports) report.hasChanged |= IsAbout(report, colliderOrRigidbody);
}

void CollisionListener2D::MarkColliderContacts(Collider2D& collider, ContactPair2D::State state) {
    for (ContactPairEdge2D& edge : collider.m_ContactPairs) {
        if (edge.pair->state != kDropped) edge.pair->state = state;
        Watch(*edge.pair);
    }
    NoteChange(&collider);
}

void CollisionListener2D::RemoveColliderContacts(Collider2D& collider) {
    while (!collider.m_ContactPairs.empty()) Erase(*collider.m_ContactPairs.front().pair);
    NoteChange(&collider);
}

void CollisionListener2D::RemoveRigidbodyContacts(Rigidbody2D& rigidbody) {
    while (!rigidbody.m_ContactPairs.empty()) Erase(*rigidbody.m_ContactPairs.front().pair);
    NoteChange(&rigidbody);
}

// ---- messages

static bool IsAsleep(const ContactPair2D::Side& side) { return side.rigidbody && side.rigidbody->IsSleeping(); }

void CollisionListener2D::CollectReport(Record& record) {
    if (!IsTouching(record)) {
        if (record.state != kDropped) {
            record.state = kExited;
            m_Reports.push_back(record);
        }
        return Erase(record);
    }
    record.isReported = true;
    const bool needsStay = record.isStayHeard && !(IsAsleep(record.a) && IsAsleep(record.b));
    if (record.state == kEntered || needsStay) m_Reports.push_back(record);
    record.state = kStaying;
    if (!needsStay && std::exchange(record.isWatched, false)) m_Table->watched.Remove(record);
}

/// The reports are in the table's order, also when only the watched pairs are visited.
void CollisionListener2D::CollectReports() {
    auto& records = m_Table->records;
    auto& watched = m_Table->watched;
    constexpr size_t kLookUpCost = 8; // how many steps of a walk over the table take as long as one look-up
    if (watched.size() > records.size() / kLookUpCost) {
        for (const auto& entry : records) CollectReport(*entry.second); // erasing moves no other entry
        return;
    }
    TempVector<const std::pair<const PairTable::Key, Record*>*> entries;
    for (const Record& record : watched)
        entries.push_back(&*records.find(PairTable::MakeKey(*record.a.collider, *record.b.collider)));
    std::ranges::sort(entries);
    for (const auto* entry : entries) CollectReport(*entry->second);
}

/// The game objects that hear of it first.
static auto GetReceivers(const ContactPair2D& pair) {
    auto getReceiver = [](const ContactPair2D::Side& side) -> const GameObject* {
        return side.rigidbody ? side.rigidbody->GetGameObject() : side.collider->GetGameObject();
    };
    return std::minmax({getReceiver(pair.a), getReceiver(pair.b)});
}

static bool IsGone(const Collider2D& collider) {
    return collider.GetFixtures().empty() || IsDestroyedSoon(*collider.GetGameObject());
}

/// A blast that destroys itself as it hits still hits all that it touches in this step. But a coin that is gone doesn't
/// count again where it also touches the hero's other collider.
static bool IsRepeated(const ContactPair2D& report, std::span<const ContactPair2D> sent) {
    if (!IsGone(*report.a.collider) && !IsGone(*report.b.collider)) return false;
    return std::ranges::any_of(sent, [&](const ContactPair2D& other) {
        return other.state == report.state && GetReceivers(other) == GetReceivers(report);
    });
}

void CollisionListener2D::SendContactMessages() {
    assert(ImmediateDestroyBan::IsOn());
    CollectReports();
    const bool changeStopsCallbacks = GetPhysics2DSettings().m_ChangeStopsCallbacks;
    for (size_t i = 0; i < m_Reports.size(); ++i)
        if (!IsRepeated(m_Reports[i], {m_Reports.data(), i})) SendContactMessage(m_Reports[i], changeStopsCallbacks);
    m_Reports.clear();
}
