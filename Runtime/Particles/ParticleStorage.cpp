#include "Runtime/Particles/ParticleStorage.h"
#include <algorithm>
#include <cassert>

template <class Visit> void ParticleStorage::ForEachArray(Visit visit) {
    visit(position);
    visit(velocity);
    visit(animatedVelocity);
    visit(rotation);
    if (m_HasAngularVelocity) visit(angularVelocity);
    visit(size);
    visit(color);
    visit(randomSeed);
    visit(lifetime);
    visit(startLifetime);
    if (m_HasAxisOfRotation) visit(axisOfRotation);
    for (int i = 0; i < m_EmitAccumulatorCount; ++i) visit(emitAccumulators[i]);
}

void ParticleStorage::Resize(size_t count) {
    ForEachArray([count](auto& array) {
        // Reserves half as much again, so that a fluctuating count doesn't reallocate at each new peak.
        if (count > array.GetCapacity()) array.Reserve(count + count / 2);
        array.Resize(count);
    });
}

void ParticleStorage::Swap(size_t a, size_t b) {
    ForEachArray([=](auto& array) { std::swap(array[a], array[b]); });
}

void ParticleStorage::CopyParticle(size_t to, size_t from) {
    ForEachArray([=](auto& array) { array[to] = array[from]; });
}

void ParticleStorage::CopyFrom(const ParticleStorage& source, size_t start, bool copyAxis, bool copyAccumulators) {
    assert(start + source.GetCount() <= GetCount());
    const auto copy = [start](const auto& from, auto& to) { std::ranges::copy(from, to.data() + start); };
    copy(source.position, position);
    copy(source.velocity, velocity);
    copy(source.animatedVelocity, animatedVelocity);
    copy(source.rotation, rotation);
    if (m_HasAngularVelocity) copy(source.angularVelocity, angularVelocity);
    copy(source.size, size);
    copy(source.color, color);
    copy(source.randomSeed, randomSeed);
    copy(source.lifetime, lifetime);
    copy(source.startLifetime, startLifetime);
    if (copyAxis) copy(source.axisOfRotation, axisOfRotation);
    for (int i = 0; copyAccumulators && i < m_EmitAccumulatorCount; ++i)
        copy(source.emitAccumulators[i], emitAccumulators[i]);
}

void ParticleStorage::UseExternalBuffers(void* buffer, size_t count) {
    assert(GetCount() == 0);
    ForEachArray([&]<class T>(DynamicArray<T>& array) {
        T* first = static_cast<T*>(buffer);
        array.AssignExternal(first, first + count);
        buffer = first + count;
    });
}

void ParticleStorage::EnableAxisOfRotation() {
    if (!std::exchange(m_HasAxisOfRotation, true)) axisOfRotation.Resize(GetCount(), {0, 1, 0});
}

void ParticleStorage::EnableAngularVelocity() {
    if (!std::exchange(m_HasAngularVelocity, true)) angularVelocity.Resize(GetCount(), 0);
}

void ParticleStorage::SetEmitAccumulatorCount(int count) {
    assert(count >= 0 && count <= kMaxEmitAccumulators);
    for (int i = m_EmitAccumulatorCount; i < count; ++i) {
        emitAccumulators[i].Clear();
        emitAccumulators[i].Resize(GetCount(), 0);
    }
    m_EmitAccumulatorCount = count;
}

void ParticleStorage::SetUsesCollisionEvents(bool uses) {
    m_UsesCollisionEvents = uses;
    if (!uses) collisionEvents.Clear();
}
