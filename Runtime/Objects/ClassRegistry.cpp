#include "Runtime/Objects/ClassRegistry.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/ObjectModelSteps.h"
#include <cassert>
#include <cstring>
#include <map>

namespace {
struct Callbacks {
    void (*registerClass)();
    void (*initialize)();
    void (*initializeGraphics)();
    void (*shutdown)();
};
std::map<ClassID, ClassInfo> s_Classes;
std::map<ClassID, Callbacks> s_Callbacks;
const ClassInfo* s_ClassByID[kClassIDLimit];

void RunCallbacks(void (*Callbacks::*step)()) {
    for (auto& [id, callbacks] : s_Callbacks)
        if (callbacks.*step) (callbacks.*step)();
}

uint16_t Number(const std::multimap<ClassID, ClassID>& derived, ClassID id, uint16_t next) {
    ClassRegistry::runs[id].first = next++;
    for (auto [i, end] = derived.equal_range(id); i != end; ++i) next = Number(derived, i->second, next);
    ClassRegistry::runs[id].count = uint16_t(next - ClassRegistry::runs[id].first);
    return next;
}
} // namespace

void AddClassRegistrationCallbacks(ClassID id, void (*registerClass)(), void (*initialize)(),
                                   void (*initializeGraphics)(), void (*shutdown)()) {
    if (s_Callbacks.count(id)) ReportError("ClassID: %d is already registered. ClassID's have to be unique", id);
    s_Callbacks[id] = {registerClass, initialize, initializeGraphics, shutdown};
}

namespace ClassRegistry {
void Add(const ClassInfo& info) {
    assert(info.id >= 0 && info.id < kClassIDLimit);
    auto [known, isNew] = s_Classes.emplace(info.id, info);
    if (!isNew && strcmp(known->second.name, info.name))
        ReportError("Class %s: its ID %d is that of %s", info.name, info.id, known->second.name);
}

const ClassInfo* FindClassInfo(ClassID id) { return id >= 0 && id < kClassIDLimit ? s_ClassByID[id] : nullptr; }

ClassID NameToClassID(std::string_view name) {
    for (auto& [id, info] : s_Classes)
        if (info.name == name) return id;
    return -1;
}

const char* ClassIDToName(ClassID id) {
    const ClassInfo* info = FindClassInfo(id);
    return info ? info->name : "";
}

std::vector<ClassID> CollectDerivedClassIDs(ClassID base, bool onlyConcrete) {
    std::vector<ClassID> derived;
    for (auto& [id, info] : s_Classes)
        if (IsDerivedFrom(id, base) && (info.construct || !onlyConcrete)) derived.push_back(id);
    return derived;
}

Object* CreateObject(ClassID id, InstanceID instanceID) {
    const ClassInfo* info = FindClassInfo(id);
    if (!info || !info->construct) return nullptr;
    void* memory = LabeledNew(info->size, info->label, info->align);
    Object* object = info->construct(memory);
    if (object != memory) ReportError("Class %s: Object must come first among its bases", info->name);
    ObjectAccess::SetIdentity(*object, *info, instanceID);
    return object;
}

void RunRegisterCallbacks() { RunCallbacks(&Callbacks::registerClass); }
void RunInitCallbacks() { RunCallbacks(&Callbacks::initialize); }
void RunGraphicsInitCallbacks() { RunCallbacks(&Callbacks::initializeGraphics); }
void RunShutdownCallbacks() { RunCallbacks(&Callbacks::shutdown); }

size_t LinkClasses() {
    std::multimap<ClassID, ClassID> derived;
    for (auto& [id, info] : s_Classes) {
        s_ClassByID[id] = &info;
        if (id) derived.emplace(info.baseID, id);
        if (!s_Classes.count(info.baseID))
            ReportError("Class %s: its base class %d is not registered", info.name, info.baseID);
    }
    return Number(derived, 0, 0);
}

void ForgetClasses() {
    s_Classes.clear();
    s_Callbacks.clear();
    std::fill(std::begin(s_ClassByID), std::end(s_ClassByID), nullptr);
    std::fill(std::begin(runs), std::end(runs), ClassRegistry::Run());
}
} // namespace ClassRegistry
