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
    std::map<std::string, SubstanceValue, std::less<>> inputs; // set before the images are made
    std::map<ProceduralTexture*, SubstanceOutputImage> outputs;
};

/// Makes the images of procedural materials on a thread of its own. The main thread fills the first queues and uploads
/// the results:
///
///     loading queue: to be linked -> processing queue: to be drawn -> current job -> result queue: to be uploaded
///
/// Changed inputs wait in the input queue for a request in the same frame. Without one, the next update drops them.
///
/// Lock order: ProceduralMaterial::inputLock first, then m_QueueLock.
class SubstanceSystem : public Labeled<MemLabel::Substance> {
public:
    SubstanceSystem();
    ~SubstanceSystem();

    void Update(bool abandon); // each frame; `abandon` drops requests that aren't started
    bool AreQueuesEmpty();

    // Loading a level waits for its materials. Each load has a generation number, which its materials keep.
    int GetLoadGeneration() const { return m_LoadGeneration; }
    void BeginLoad() { ++m_LoadGeneration; }
    bool IsCurrentLoadFinished();
    void WaitAndProcess(LoadProgress* progress); // on any thread; the main thread must go on calling Update

    void QueueLoading(ProceduralMaterial& material);   // links the material, then makes its images
    void QueueSubstance(ProceduralMaterial& material); // makes its images again
    void QueueInput(ProceduralMaterial& material, std::string_view name, SubstanceValue value);
    void QueueAnimation(ProceduralMaterial& material); // gives an animated material the time in each frame

    /// Removes the material from all queues. Blocks while the worker is using it.
    void Withdraw(ProceduralMaterial& material);
    void NotifySubstanceDestruction(ProceduralMaterial& material); // like Withdraw, and ignores it from then on
    void NotifyTextureDestruction(ProceduralTexture& texture);     // for the texture's material

    Procedural::RenderContext& GetRenderContext() { return m_RenderContext; }

private:
    using Jobs = std::list<SubstanceJob>;
    static constexpr int kResultBudget = 40; // results that an update may upload, after the first

    static SubstanceJob* FindJob(Jobs& jobs, const ProceduralMaterial& material);
    void DropUnusedInputs();
    void WakeWorker();
    void ApplyResults();
    void AddRequest(ProceduralMaterial& material);

    // The worker.
    void RunWorker();
    void Work();          // until the queues are empty
    bool LinkMaterials(); // false when none was waiting
    bool MakeImages();
    void Generate(SubstanceJob& job);

    Procedural::RenderContext m_RenderContext;
    std::atomic<int> m_LoadGeneration = 1;
    std::atomic<int> m_BusyLoading = 0;
    std::vector<ProceduralMaterial*> m_Animated; // main thread only

    Mutex m_QueueLock;
    std::vector<ProceduralMaterial*> m_Loading;
    Jobs m_Inputs, m_Processing, m_Current, m_Results; // one current job at most

    Semaphore m_Wake;
    std::atomic<bool> m_IsWakePending = false; // the worker was signalled, but hasn't woken yet
    std::atomic<bool> m_IsQuitting = false;
    Thread m_Worker{"Substance"};
};

void CreateSubstanceSystem();
void DestroySubstanceSystem();
SubstanceSystem* GetSubstanceSystem(); // exists as long as there are procedural materials
