#pragma once
#include <cstddef>
#include <memory>

namespace PhysicsKit {

class Scene;

/// Both are called from any thread that uses the kit.
class Allocator {
public:
    static constexpr size_t kAlignment = 16;
    virtual void* Allocate(size_t size) = 0;
    virtual void Free(void* memory) = 0;

protected:
    ~Allocator() = default;
};

class OutputStream {
public:
    enum class Code { InvalidParameter = 1, DebugWarning = 206 };
    virtual void Report(Code code, const char* message, const char* file, int line) = 0;

protected:
    ~OutputStream() = default;
};

/// Of all scenes. A change takes effect with the next step.
struct Settings {
    float skinWidth = 0.01f;            // m: shapes this close count as touching; resting ones overlap by a part of it
    float bounceThreshold = 2;          // m/s: slower impacts don't bounce
    float sleepVelocity = 0.15f;        // m/s: a body that stays below both falls asleep
    float sleepAngularVelocity = 0.14f; // rad/s
    float maxAngularVelocity = 7;       // rad/s
};

/// The kit's life. It outlives every scene, mesh and height field.
class Sdk {
public:
    /// Null while another one lives. Both arguments outlive it.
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
