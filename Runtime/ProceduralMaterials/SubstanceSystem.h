#pragma once
#include "Runtime/ProceduralMaterials/SubstanceInput.h"
#include "Runtime/ProceduralMaterials/SubstanceOutputImage.h"
#include "Runtime/Threads/Mutex.h"
#include "Runtime/Threads/Semaphore.h"
#include "Runtime/Threads/Thread.h"
#include <atomic>
#include <list>
#include <map>

class ProceduralMaterial;
class ProceduralTexture;
struct LoadProgress;

/// One request to make the images of a material.
struct SubstanceJob : Labeled<MemLabel::Substance> {
    ProceduralMaterial* material = nullptr;
    std::map<std::string, SubstanceValue, std::less<>> inputs; // to be set first
    std::map<ProceduralTexture*, SubstanceOutputImage> outputs;
};

/// Makes the images of procedural materials on a thread of its own. The main thread puts work into queues, and shows
/// what has come out of them:
///
///     loading queue: to be linked -> processing queue: to be drawn -> current job -> result queue: to be uploaded
///
/// Changed inputs wait in the input queue until somebody asks for new images. That alone is no work.
///
/// Whoever needs both locks takes ProceduralMaterial::inputLock first, then m_QueueLock.
class SubstanceSystem : public Labeled<MemLabel::Substance> {
public:
    SubstanceSystem();
    ~SubstanceSystem();

    void Update(bool abandon); // each frame. Abandon: nobody will see what hasn't been drawn yet
    bool AreQueuesEmpty();

    // Levels wait until their materials are done. Each load is a generation, which materials remember.
    int GetLoadGeneration() const { return m_LoadGeneration; }
    void BeginLoad() { ++m_LoadGeneration; }
    bool IsCurrentLoadFinished();
    void WaitAndProcess(LoadProgress* progress); // on any thread; the main thread must go on calling Update

    void QueueLoading(ProceduralMaterial& material);
    void QueueSubstance(ProceduralMaterial& material);
    void QueueInput(ProceduralMaterial& material, std::string_view name, SubstanceValue value);
    void QueueAnimation(ProceduralMaterial& material);

    /// Afterwards the worker does not know the material any more. Waits when it is at work on it.
    void Withdraw(ProceduralMaterial& material);
    void NotifySubstanceDestruction(ProceduralMaterial& material); // for good
    void NotifyTextureDestruction(ProceduralTexture& texture);     // its whole material goes

    Procedural::RenderContext& GetRenderContext() { return m_RenderContext; }

private:
    using Jobs = std::list<SubstanceJob>;
    static constexpr int kResultBudget = 40;

    static SubstanceJob* FindJob(Jobs& jobs, const ProceduralMaterial& material);
    void WakeWorker();
    void ApplyResults();
    void AddRequest(ProceduralMaterial& material);

    // The worker.
    void RunWorker();
    void Work();          // until there is none
    bool LinkMaterials(); // false when there were none
    bool MakeImages();
    void Generate(SubstanceJob& job);

    Procedural::RenderContext m_RenderContext;
    std::atomic<int> m_LoadGeneration = 1;
    std::atomic<int> m_BusyLoading = 0;
    std::vector<ProceduralMaterial*> m_Animated; // main thread

    Mutex m_QueueLock;
    std::vector<ProceduralMaterial*> m_Loading;
    Jobs m_Inputs, m_Processing, m_Current, m_Results; // one current job at most

    Semaphore m_Wake;
    std::atomic<bool> m_IsWakePending = false; // the worker was signalled, and hasn't woken yet
    std::atomic<bool> m_IsQuitting = false;
    Thread m_Worker{"Substance"};
};

void CreateSubstanceSystem();
void DestroySubstanceSystem();
SubstanceSystem* GetSubstanceSystem(); // there from before the first procedural material until after the last
