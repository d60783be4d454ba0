#include "Runtime/ProceduralMaterials/PackSubstances.h"
#include "Runtime/ProceduralMaterials/ProceduralMaterial.h"
#include "Runtime/ProceduralMaterials/ProceduralTexture.h"
#include "Runtime/ProceduralMaterials/SubstanceSystem.h"
#include <algorithm>

// SubstanceSystem's worker thread. A material that it works on can't be destroyed: see SubstanceSystem::Withdraw.

SubstanceSystem::~SubstanceSystem() {
    m_IsQuitting = true;
    m_Wake.Signal();
    m_Worker.WaitForExit(true);
}

void SubstanceSystem::RunWorker() {
    while (!m_IsQuitting) {
        m_Wake.WaitForSignal();
        m_IsWakePending = false;
        Work();
    }
}

void SubstanceSystem::Work() {
    while (!m_IsQuitting && (LinkMaterials() || MakeImages())) {}
}

bool SubstanceSystem::LinkMaterials() {
    {
        LinkReports reports;
        AutoLock linking(ProceduralMaterial::inputLock); // materials can't be destroyed while it is held
        std::vector<ProceduralMaterial*> materials, together;
        {
            AutoLock lock(m_QueueLock);
            materials = m_Loading;
        }
        if (materials.empty()) return false;
        for (ProceduralMaterial* material : materials)
            if (material->HasRenderHandle())
                continue; // a changed input has linked it already
            else if (material->GetFlags() & ProceduralMaterial::kSharedLinkedData)
                PackSubstances({&material, 1}, reports);
            else
                together.push_back(material);
        PackSubstances(together, reports);
    }
    // The queue may have changed meanwhile.
    AutoLock lock(m_QueueLock);
    std::erase_if(m_Loading, [this](ProceduralMaterial* material) {
        if (material->IsSkipped()) return true;
        if (!material->HasRenderHandle()) return false;
        if (!FindJob(m_Processing, *material)) AddRequest(*material);
        return true;
    });
    return true;
}

bool SubstanceSystem::MakeImages() {
    {
        AutoLock lock(m_QueueLock);
        if (m_Processing.empty()) return false;
        m_Current.splice(m_Current.end(), m_Processing, m_Processing.begin());
    }
    Generate(m_Current.front());
    AutoLock lock(m_QueueLock);
    m_Results.splice(m_Results.end(), m_Current);
    return true;
}

void SubstanceSystem::Generate(SubstanceJob& job) {
    ProceduralMaterial& material = *job.material;
    for (auto& [name, value] : job.inputs) material.ApplyInputValue(name, std::move(value));

    struct Image {
        ProceduralTexture* texture;
        uint32_t output;
        TextureFormat format;
    };
    std::vector<Image> images;
    std::shared_ptr<SubstanceLinkedData> linked;
    ProceduralMaterial::ImageSize size;
    {
        AutoLock lock(ProceduralMaterial::inputLock);
        linked = material.GetLinkedData();
        if (!linked) return; // linking failed after an input had changed
        size = material.GetImageSize();
        for (ProceduralTexture* texture : material.GetTextures())
            images.push_back({texture, texture->GetSubstanceTextureUID().linked, texture->GetUploadFormat()});
        constexpr uint32_t kToBeSent = SubstanceInput::kChanged | SubstanceInput::kMustBeSent;
        for (SubstanceInput& input : material.GetInputs()) {
            if (!(input.flags & kToBeSent)) continue;
            input.flags &= ~kToBeSent;
            if (input.IsPicture())
                linked->renderer->SetInput(input.internalIndex, input.value.picture);
            else
                linked->renderer->SetInput(input.internalIndex, input.value.scalar);
        }
    }
    for (const auto& [texture, output, format] : images) {
        SubstanceOutputImage image;
        image.width = uint16_t(size.width);
        image.height = uint16_t(size.height);
        const int mipCount =
            material.GeneratesMipmaps() ? linked->renderer->GetMipCount(output, size.width, size.height) : 1;
        image.mipCount = uint8_t(mipCount);
        image.pixels.resize(size_t(CalculateImageMipMapSize(size.width, size.height, format, mipCount)));
        if (linked->renderer->Render(output, size.width, size.height, mipCount, image.pixels))
            job.outputs.emplace(texture, std::move(image));
    }
}
