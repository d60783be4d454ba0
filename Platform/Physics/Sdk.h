#pragma once
#include <cstddef>
#include <memory>

namespace PhysicsKit {

class Scene;

/// The memory that the kit takes. Any thread that uses the kit may call both methods.
class Allocator {
public:
    static constexpr size_t kAlignment = 16;
    virtual void* Allocate(size_t size) = 0;
    virtual void Free(void* memory) = 0;

protected:
    ~Allocator() = default;
};

/// Receives the kit's error reports, on the thread that caused them.
class OutputStream {
public:
    enum class Code { InvalidParameter = 1, DebugWarning = 206 };
    virtual void Report(Code code, const char* message, const char* file, int line) = 0;

protected:
    ~OutputStream() = default;
};

/// Tuning values that all scenes share. A change takes effect with the next step.
struct Settings {
    /// Shapes this close count as touching, and resting shapes overlap by a quarter of it, small ones by less. In
    /// metres. If it is too large, bodies sink visibly into each other; if it is too small, resting contacts come and
    /// go.
    float skinWidth = 0.01f;
    /// Slower impacts don't bounce. In m/s. If it is too small, bouncy bodies jitter instead of coming to rest.
    float bounceThreshold = 2;
    /// A body that stays below both speeds for kWakeInterval may fall asleep. If they are too large, slow bodies stop
    /// in mid-motion; with 0 none ever sleeps.
    float sleepVelocity = 0.15f;        // m/s
    float sleepAngularVelocity = 0.14f; // rad/s
    /// Limits how fast bodies turn. In rad/s. If it is too large, long bodies can turn through thin ones within a step.
    float maxAngularVelocity = 7;
};

/// Keeps the kit running. It has to outlive every scene, mesh and height field.
class Sdk {
public:
    /// Returns null while another one exists. Both arguments have to outlive it.
    static std::unique_ptr<Sdk> Create(Allocator& allocator, OutputStream& output);
    ~Sdk();

    const Settings& GetSettings() const { return m_Settings; }
    void SetSettings(const Settings& settings);
    std::unique_ptr<Scene> CreateScene();

private:
    Sdk() = default;
    Settings m_Settings;
};

} // namespace PhysicsKit
