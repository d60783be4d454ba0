/*
 * Runs the same three operations, a matrix product, building a matrix from translation, rotation
 * and scale, and rotating a vector, once with the script types and once with the engine's. Each
 * pair starts from equal inputs, with ToEngine and ToScript converting them before the loops.
 */
#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include <benchmark/benchmark.h>

// Script math against the engine's own kernels for the same work. Scripts call TRS through a native.

static const UlmarEngine::Quaternion kTurn{0.1f, -0.7f, 0.1f, 0.7f};
// Has to stay below kTurn, since statics in one file are initialised in the order of their
// definitions.
static const Quaternionf kEngineTurn = ToEngine(kTurn);

static void MatrixProduct(benchmark::State& state) {
    const auto a = ToScript(Matrix4x4f()), b = a;
    for (auto _ : state) {
        benchmark::DoNotOptimize(&a);
        benchmark::DoNotOptimize(a * b);
    }
}
static void MatrixProductOfTheEngine(benchmark::State& state) {
    const Matrix4x4f a, b;
    for (auto _ : state) {
        benchmark::DoNotOptimize(&a);
        benchmark::DoNotOptimize(a * b);
    }
}
static void TRS(benchmark::State& state) {
    Script::NativeBinder binder;
    BindMathNatives(binder);
    for (auto _ : state) benchmark::DoNotOptimize(UlmarEngine::Matrix4x4::TRS({1, 2, 3}, kTurn, {1, 1, 1}));
}
static void TRSOfTheEngine(benchmark::State& state) {
    Matrix4x4f m;
    for (auto _ : state) {
        m.SetTRS({1, 2, 3}, kEngineTurn, {1, 1, 1});
        benchmark::DoNotOptimize(m);
    }
}
static void Rotate(benchmark::State& state) {
    UlmarEngine::Vector3 v{1, 2, 3};
    // Each round rotates the result of the last, so the rotations can't overlap or be moved out of
    // the loop. The squares of kTurn add up to 0.01 + 0.49 + 0.01 + 0.49 = 1, so the vector keeps
    // its length apart from rounding.
    for (auto _ : state) benchmark::DoNotOptimize(v = kTurn * v);
}
static void RotateOfTheEngine(benchmark::State& state) {
    Vector3f v{1, 2, 3};
    for (auto _ : state) benchmark::DoNotOptimize(v = RotateVector(kEngineTurn, v));
}
BENCHMARK(MatrixProduct);
BENCHMARK(MatrixProductOfTheEngine);
BENCHMARK(TRS);
BENCHMARK(TRSOfTheEngine);
BENCHMARK(Rotate);
BENCHMARK(RotateOfTheEngine);
