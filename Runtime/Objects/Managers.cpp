#include "Runtime/Objects/BehaviourManager.h"
#include "Runtime/Objects/DelayedCalls.h"

void BehaviourManager::Update() {
    for (auto& [order, list] : m_Lists) list.ForEach([&](Behaviour& behaviour) { (behaviour.*m_Function)(); });
}
BehaviourManager& GetBehaviourManager() {
    static BehaviourManager manager(&Behaviour::Update);
    return manager;
}
BehaviourManager& GetFixedBehaviourManager() {
    static BehaviourManager manager(&Behaviour::FixedUpdate);
    return manager;
}
BehaviourManager& GetLateBehaviourManager() {
    static BehaviourManager manager(&Behaviour::LateUpdate);
    return manager;
}

void DelayedCallManager::Insert(std::list<Call>& from, std::list<Call>::iterator call) {
    auto at = m_Calls.end();
    while (at != m_Calls.begin() && std::prev(at)->due > call->due) --at; // equal times keep their order
    m_Calls.splice(at, from, call);
}
void DelayedCallManager::Add(Callback callback, Object& object, void* userData, Cleanup cleanup, unsigned modes,
                             double delay, double repeat) {
    std::list<Call> one{{callback, &object, userData, cleanup, modes, m_Now + (delay == 0 ? -1 : delay), repeat,
                         m_Frame, m_Pass, false}};
    Insert(one, one.begin());
}
void DelayedCallManager::Cancel(const Object& object, Callback callback, bool (*matches)(void*, void*), void* with) {
    auto is = [&](Call& c) {
        return c.callback == callback && c.object.GetInstanceID() == object.GetInstanceID() &&
               (!matches || matches(c.userData, with));
    };
    for (Call& call : m_Running)
        if (is(call)) call.cancelled = true;
    for (auto i = m_Calls.begin(); i != m_Calls.end();) {
        auto call = i++;
        if (!is(*call)) continue;
        std::list<Call> out; // out of the list before its clean-up runs, which may cancel more
        out.splice(out.end(), m_Calls, call);
        if (call->cleanup) call->cleanup(call->userData);
        i = m_Calls.begin();
    }
}
void DelayedCallManager::Update(unsigned modes, double now, int frame) {
    m_Now = now, m_Frame = frame, ++m_Pass;
    for (;;) {
        auto call = m_Calls.begin(); // from the start each time: any call may cancel any other
        while (call != m_Calls.end() && call->due <= now &&
               (call->pass == m_Pass || !(call->modes & modes) ||
                (call->modes & kWaitForNextFrame && call->frame == frame)))
            ++call;
        if (call == m_Calls.end() || call->due > now) return;
        m_Running.splice(m_Running.end(), m_Calls, call);
        Object* object = call->object;
        if (object) call->callback(object, call->userData);
        if (object && call->repeat > 0 && !call->cancelled && !object->IsDestroyed()) {
            call->due = now + call->repeat, call->pass = m_Pass, call->frame = frame;
            Insert(m_Running, call);
        } else {
            if (call->cleanup) call->cleanup(call->userData);
            m_Running.erase(call);
        }
    }
}
