#include "Runtime/ProceduralMaterials/SubstanceSystem.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Core/Time.h"
#include "Runtime/ProceduralMaterials/ProceduralMaterial.h"
#include "Runtime/ProceduralMaterials/ProceduralTexture.h"
#include "Runtime/Serialize/Persistent/LoadProgress.h"
#include "Runtime/Settings/TimeManager.h"
#include <algorithm>
#include <cassert>

static std::unique_ptr<SubstanceSystem> s_System;
void CreateSubstanceSystem() { s_System = std::make_unique<SubstanceSystem>(); }
void DestroySubstanceSystem() { s_System = nullptr; }
SubstanceSystem* GetSubstanceSystem() { return s_System.get(); }

constexpr double kPollSeconds = 0.001;

SubstanceSystem::SubstanceSystem() {
    m_Worker.Run(
        [](void* system) -> void* {
            static_cast<SubstanceSystem*>(system)->RunWorker();
            return nullptr;
        },
        this);
}

SubstanceJob* SubstanceSystem::FindJob(Jobs& jobs, const ProceduralMaterial& material) {
    auto found = std::ranges::find(jobs, &material, &SubstanceJob::material);
    return found == jobs.end() ? nullptr : &*found;
}

// Each frame

void SubstanceSystem::Update(bool abandon) {
    if (m_Worker.IsRunning()) {
        if (!AreQueuesEmpty()) WakeWorker();
    } else {
        Work(); // no thread could be started: work in the frame, so that levels still load
    }
    DropUnusedInputs();
    if (!m_BusyLoading && !abandon)
        for (size_t i = 0; i < m_Animated.size(); ++i)
            m_Animated[i]->UpdateAnimation(float(GetTimeManager().GetTime()));
    ApplyResults();
    if (!abandon) return;
    AutoLock lock(m_QueueLock);
    m_Processing.clear();
}

/// Drops changed inputs that no request has followed. A material that is still loading needs none.
void SubstanceSystem::DropUnusedInputs() {
    AutoLock lock(m_QueueLock);
    m_Inputs.remove_if(
        [this](const SubstanceJob& job) { return std::ranges::find(m_Loading, job.material) == m_Loading.end(); });
}

void SubstanceSystem::WakeWorker() {
    if (!m_IsWakePending.exchange(true)) m_Wake.Signal();
}

/// Uploads a limited number of results, to keep the frame short.
void SubstanceSystem::ApplyResults() {
    for (int budget = kResultBudget; budget >= 0; --budget) {
        Jobs job;
        {
            AutoLock lock(m_QueueLock);
            if (m_Results.empty()) return;
            job.splice(job.end(), m_Results, m_Results.begin());
        }
        for (auto& [texture, image] : job.front().outputs) texture->UploadSubstanceResult(image);
    }
}

bool SubstanceSystem::AreQueuesEmpty() {
    AutoLock lock(m_QueueLock);
    return m_Loading.empty() && m_Inputs.empty() && m_Processing.empty() && m_Current.empty() && m_Results.empty();
}

// Loading

bool SubstanceSystem::IsCurrentLoadFinished() {
    AutoLock lock(m_QueueLock);
    auto isOfThisLoad = [generation = GetLoadGeneration()](const ProceduralMaterial* material) {
        return material->GetLoadGeneration() == generation;
    };
    return std::ranges::none_of(m_Loading, isOfThisLoad) &&
           std::ranges::none_of(m_Processing, isOfThisLoad, &SubstanceJob::material) &&
           std::ranges::none_of(m_Current, isOfThisLoad, &SubstanceJob::material) &&
           std::ranges::none_of(m_Results, isOfThisLoad, &SubstanceJob::material);
}

void SubstanceSystem::WaitAndProcess(LoadProgress* progress) {
    auto countLoading = [this] {
        AutoLock lock(m_QueueLock);
        return int(m_Loading.size());
    };
    ++m_BusyLoading;
    int left = countLoading();
    if (progress) progress->total += float(left);
    while (!IsCurrentLoadFinished()) {
        if (IsMainThread()) Update(false);
        if (const int now = countLoading(); progress) {
            progress->Advance(float(std::max(left - now, 0)));
            left = now;
        }
        SleepSeconds(kPollSeconds);
    }
    --m_BusyLoading;
}

// Requests

void SubstanceSystem::QueueInput(ProceduralMaterial& material, std::string_view name, SubstanceValue value) {
    if (material.IsSkipped()) return;
    if (!material.HasRenderHandle()) return material.ApplyInputValue(name, std::move(value));
    AutoLock lock(m_QueueLock);
    SubstanceJob* job = FindJob(m_Processing, material);
    if (!job) job = FindJob(m_Inputs, material);
    if (!job) {
        job = &m_Inputs.emplace_back();
        job->material = &material;
    }
    job->inputs.insert_or_assign(std::string(name), std::move(value));
}

void SubstanceSystem::QueueSubstance(ProceduralMaterial& material) {
    if (material.IsSkipped()) return;
    if (!material.HasRenderHandle()) {
        material.NoteRequestInGame();
        return QueueLoading(material);
    }
    AutoLock lock(m_QueueLock);
    if (!FindJob(m_Processing, material)) AddRequest(material);
}

/// Moves the material's changed inputs into the request.
void SubstanceSystem::AddRequest(ProceduralMaterial& material) {
    auto changed = std::ranges::find(m_Inputs, &material, &SubstanceJob::material);
    if (changed == m_Inputs.end())
        m_Processing.emplace_back().material = &material;
    else
        m_Processing.splice(m_Processing.end(), m_Inputs, changed);
}

void SubstanceSystem::QueueLoading(ProceduralMaterial& material) {
    if (material.IsSkipped() || material.HasRenderHandle()) return;
    AutoLock lock(m_QueueLock);
    if (std::ranges::find(m_Loading, &material) == m_Loading.end()) m_Loading.push_back(&material);
}

void SubstanceSystem::QueueAnimation(ProceduralMaterial& material) {
    assert(IsMainThread());
    if (material.IsAnimated() && std::ranges::find(m_Animated, &material) == m_Animated.end())
        m_Animated.push_back(&material);
}

// Destruction

void SubstanceSystem::Withdraw(ProceduralMaterial& material) {
    {
        AutoLock linking(ProceduralMaterial::inputLock);
        AutoLock lock(m_QueueLock);
        std::erase(m_Loading, &material);
    }
    auto isOfMaterial = [&](const SubstanceJob& job) { return job.material == &material; };
    while (true) {
        {
            AutoLock lock(m_QueueLock);
            m_Inputs.remove_if(isOfMaterial);
            m_Processing.remove_if(isOfMaterial);
            const bool isInUse = m_Worker.IsRunning() && FindJob(m_Current, material);
            if (!isInUse) {
                m_Results.remove_if(isOfMaterial);
                return;
            }
        }
        SleepSeconds(kPollSeconds);
    }
}

void SubstanceSystem::NotifySubstanceDestruction(ProceduralMaterial& material) {
    if (material.GetFlags() & ProceduralMaterial::kDetached) return;
    material.Detach(); // first, so that no new requests come in
    if (material.IsAnimated()) std::erase(m_Animated, &material);
    Withdraw(material);
}

void SubstanceSystem::NotifyTextureDestruction(ProceduralTexture& texture) {
    if (ProceduralMaterial* material = texture.GetSubstanceMaterial()) NotifySubstanceDestruction(*material);
}
