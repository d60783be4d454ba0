#pragma once
#include "Runtime/GfxDevice/Skinning/SkinningJobInfo.h"
#include "Runtime/Threads/JobBatch.h"

class VBO;

/// Implements GfxDevice's skinning on the CPU, with one job of the job scheduler for each mesh.
class SkinningPass : public Labeled<MemLabel::Skinning> {
public:
    void Begin(int jobCount);
    bool Add(const SkinningJobInfo& info, VBO* target);
    void End();

private:
    struct Job {
        SkinningJobInfo info;
        VBO* target;

        void Finish();
    };
    Vector<Job, MemLabel::DynamicArray> m_Jobs; // never reallocated while jobs run, as they point into it
    JobBatch m_Batch;
};
