#include "Platform/Physics/Sdk.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Refusal.h"

namespace PhysicsKit {

// Bullet's allocation hooks are process-wide, hence one Sdk at a time.
static Allocator* s_Allocator = nullptr;
static OutputStream* s_Output = nullptr;

void ReportRefusal(const char* message, const std::source_location& where) {
    if (s_Output) s_Output->Report(OutputStream::Code::InvalidParameter, message, where.file_name(), int(where.line()));
}

std::unique_ptr<Sdk> Sdk::Create(Allocator& allocator, OutputStream& output) {
    if (s_Allocator) return nullptr;
    s_Allocator = &allocator;
    s_Output = &output;
    auto allocate = [](size_t size, int) { return s_Allocator->Allocate(size); };
    auto free = [](void* memory) { s_Allocator->Free(memory); };
    btAlignedAllocSetCustomAligned(allocate, free);
    return std::unique_ptr<Sdk>(new Sdk);
}

Sdk::~Sdk() {
    NarrowPhase::FreeSparePools();
    btAlignedAllocSetCustomAligned(nullptr, nullptr);
    s_Allocator = nullptr;
    s_Output = nullptr;
}

void Sdk::SetSettings(const Settings& settings) {
    for (float Settings::*field : {&Settings::skinWidth, &Settings::bounceThreshold, &Settings::sleepVelocity,
                                   &Settings::sleepAngularVelocity, &Settings::maxAngularVelocity}) {
        bool isValid = settings.*field >= 0;
        if (Require(isValid, "A physics setting is negative or NaN, and keeps its previous value."))
            m_Settings.*field = std::min(settings.*field, kMaxMagnitude);
    }
}

std::unique_ptr<Scene> Sdk::CreateScene() { return std::make_unique<BulletScene>(m_Settings); }

} // namespace PhysicsKit
