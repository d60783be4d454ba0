#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/GfxDevice/gles/Skinning/SkinningText.h"
#include <map>

class TransformFeedbackSkinningInfo;

/// A linked skinning program and the locations of its inputs.
struct SkinningProgram {
    uint32_t program = 0; // 0 if it failed to link
    int bonesLocation = -1;
    int vertexLocation = -1, normalLocation = -1, tangentLocation = -1;
    int boneIndicesLocation = -1, boneWeightsLocation = -1;
};

/// Collects the meshes that the GPU skins in a frame, and skins them sorted by program. Owns the programs.
class SkinningQueue {
public:
    SkinningQueue() = default;
    ~SkinningQueue() { DeleteSkinningPrograms(); }
    SkinningQueue(const SkinningQueue&) = delete;

    const SkinningProgram& GetProgram(const SkinningProgramKey& key);
    void DeleteSkinningPrograms();
    size_t GetProgramCount() const { return m_Programs.size(); }

    void Register(TransformFeedbackSkinningInfo& info);
    void Add(TransformFeedbackSkinningInfo& info); // a mesh is queued only once
    void Remove(TransformFeedbackSkinningInfo& info) { std::erase(m_Queue, &info); }
    void FlushSkinningPasses();

    void ForgetAll(); // after a context loss: drops the names without deleting them

private:
    uint32_t GetFragmentShader();
    SkinningProgram Build(const SkinningProgramKey& key);

    std::map<SkinningProgramKey, SkinningProgram, std::less<SkinningProgramKey>,
             LabelAllocator<std::pair<const SkinningProgramKey, SkinningProgram>, MemLabel::Skinning>>
        m_Programs;
    uint32_t m_FragmentShader = 0;
    MemberList<TransformFeedbackSkinningInfo> m_All;
    Vector<TransformFeedbackSkinningInfo*, MemLabel::Skinning> m_Queue;
};
