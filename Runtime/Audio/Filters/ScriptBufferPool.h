#pragma once
#include "ScriptCore/List.h"

/// The array that all script filters are handed in turn, so that the mixer allocates nothing.
class ScriptBufferPool {
public:
    explicit ScriptBufferPool(size_t blockSamples) { m_FilterArray.resize(blockSamples); }

    /// Allocates only if the length exceeds a block, or after a script has replaced the array.
    Script::Array<float>& GetFilterArray(size_t length) {
        m_FilterArray.resize(length);
        return m_FilterArray;
    }

private:
    Script::Array<float> m_FilterArray;
};
