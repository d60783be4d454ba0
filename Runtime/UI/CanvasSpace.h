#pragma once
#include "Runtime/Objects/Transform.h"

namespace UI {

/// Matrices from below a canvas to its space. They are made of local poses alone, so they stay the same to the last bit
/// however the canvas itself moves: that is how a renderer knows that it needs no new batches. Siblings that are asked
/// for in a row share their parent's matrix. An object is stale once a transform below the canvas has changed.
class CanvasSpace {
public:
    explicit CanvasSpace(const Transform& canvas) : m_Canvas(canvas), m_LastParent(&canvas) {}
    const Transform& GetCanvasTransform() const { return m_Canvas; }

    Matrix4x4f GetMatrixOf(const Transform& transform) {
        if (&transform == &m_Canvas) return {};
        if (transform.GetParent() != m_LastParent) {
            m_LastParent = transform.GetParent();
            m_LastParentMatrix = {};
            for (const Transform* t = m_LastParent; t && t != &m_Canvas; t = t->GetParent())
                m_LastParentMatrix = Multiply(GetLocalMatrix(*t), m_LastParentMatrix);
        }
        return Multiply(m_LastParentMatrix, GetLocalMatrix(transform));
    }

private:
    static Matrix4x4f GetLocalMatrix(const Transform& transform) {
        Matrix4x4f matrix;
        matrix.SetTRS(transform.GetLocalPosition(), transform.GetLocalRotation(), transform.GetLocalScale());
        return matrix;
    }
    static Matrix4x4f Multiply(const Matrix4x4f& a, const Matrix4x4f& b) {
        Matrix4x4f product;
        MultiplyAffineMatrices(a, b, product);
        return product;
    }

    const Transform& m_Canvas;
    const Transform* m_LastParent;
    Matrix4x4f m_LastParentMatrix;
};

} // namespace UI
