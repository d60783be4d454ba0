#include "Platform/Physics/Bullet/LockBlock.h"

namespace PhysicsKit {

static constexpr float kMinPivot = 1e-5f; // of the diagonal element: below it the row depends on those before

// The diagonal ends up holding D.
void LockBlock::Factorize() {
    for (int j = 0; j < count; ++j) {
        float pivot = matrix[j][j];
        for (int k = 0; k < j; ++k) pivot -= matrix[j][k] * matrix[j][k] * matrix[k][k];
        if (!(pivot > matrix[j][j] * kMinPivot)) pivot = 0;
        matrix[j][j] = pivot;
        for (int i = j + 1; i < count; ++i) {
            for (int k = 0; k < j; ++k) matrix[i][j] -= matrix[i][k] * matrix[j][k] * matrix[k][k];
            matrix[i][j] = pivot > 0 ? matrix[i][j] / pivot : 0;
        }
    }
}

void LockBlock::Solve(float values[kMaxRows]) const {
    for (int i = 0; i < count; ++i)
        for (int k = 0; k < i; ++k) values[i] -= matrix[i][k] * values[k];
    for (int i = count - 1; i >= 0; --i) {
        values[i] = matrix[i][i] > 0 ? values[i] / matrix[i][i] : 0;
        for (int k = i + 1; k < count; ++k) values[i] -= matrix[k][i] * values[k];
    }
}

} // namespace PhysicsKit
