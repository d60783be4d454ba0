#pragma once
#include "Runtime/GfxDevice/Skinning/SkinningJobInfo.h"

class VBO;

/// What GfxDevice does between BeginSkinning and EndSkinning: each mesh is a job of the job scheduler.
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
    Vector<Job, MemLabel::DynamicArray> m_Jobs; // never grows while jobs run
    int m_Group = -1;
};
