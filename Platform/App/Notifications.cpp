#include "Platform/App/Notifications.h"
#include <list>

namespace App {
namespace {
struct Observer {
    std::string name;
    const void* observer; // null after StopObserving
    NotificationHandler handler;
};
std::list<Observer>& s_Observers = *new std::list<Observer>; // objects may observe until the process has ended
int s_Posting;                                               // depth of nested posts; observers are erased only at 0
} // namespace

void Observe(std::string_view name, const void* observer, NotificationHandler handler) {
    s_Observers.push_back({std::string(name), observer, std::move(handler)});
}

static void ForgetStopped() {
    if (!s_Posting) s_Observers.remove_if([](const Observer& o) { return !o.observer; });
}

void StopObserving(const void* observer, std::string_view name) {
    for (Observer& o : s_Observers)
        if (o.observer == observer && (name.empty() || o.name == name)) o.observer = nullptr;
    ForgetStopped();
}

void PostNotification(std::string_view name, const void* sender, const Property& info) {
    ++s_Posting;
    size_t count = s_Observers.size(); // an observer that a handler adds gets only later notifications
    for (auto o = s_Observers.begin(); count-- > 0; ++o)
        if (o->observer && o->name == name) o->handler({name, sender, info});
    --s_Posting;
    ForgetStopped();
}
} // namespace App
