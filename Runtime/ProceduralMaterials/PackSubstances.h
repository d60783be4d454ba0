#pragma once
#include "Platform/Procedural/Linker.h"
#include <cstdint>
#include <span>
#include <string>
#include <vector>

class ProceduralMaterial;

/// Collects errors while materials are linked, and reports them when it is destroyed. It must outlive the lock on
/// ProceduralMaterial::inputLock: a report's listener may destroy materials, which takes that lock.
class LinkReports {
public:
    LinkReports() = default;
    ~LinkReports();
    LinkReports(const LinkReports&) = delete;
    LinkReports& operator=(const LinkReports&) = delete;
    void Add(int mode, int32_t about, std::string message) { m_Reports.push_back({mode, about, std::move(message)}); }

private:
    struct Report {
        int mode;
        int32_t about;
        std::string message;
    };
    std::vector<Report> m_Reports;
};

/// Links the graphs of the materials into one, which they share afterwards. Materials that can't be linked are reported
/// and never tried again. Any thread; the caller holds ProceduralMaterial::inputLock.
void PackSubstances(std::span<ProceduralMaterial* const> materials, LinkReports& reports);

/// Updates the material after the linker gave one of its outputs or inputs another UID.
void OnLinkerUIDChanged(ProceduralMaterial& material, Procedural::Linker::Renumbered kind, uint32_t oldUID,
                        uint32_t newUID);

/// Adds an output for each of the material's textures, with the channels in the texture's order.
Procedural::Error ShuffleOutputs(Procedural::Linker& linker, ProceduralMaterial& material);
