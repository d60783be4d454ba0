#pragma once
#include "Platform/Procedural/Linker.h"
#include <cstdint>
#include <span>
#include <string>
#include <vector>

class ProceduralMaterial;

/// What went wrong while materials were linked. It is said at the end of the scope, which must be larger than the
/// lock's: whoever hears it may destroy materials, and those wait for the worker.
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

/// Links the graphs of the materials into one, which they share afterwards. What can't be linked is reported, and never
/// tried again. On any thread, under ProceduralMaterial::inputLock.
void PackSubstances(std::span<ProceduralMaterial* const> materials, LinkReports& reports);

/// The linker gave an output or an input of the material another number.
void OnLinkerUIDChanged(ProceduralMaterial& material, Procedural::Linker::Renumbered kind, uint32_t oldUID,
                        uint32_t newUID);

/// Makes an output for each of the material's textures, with the channels where the texture wants them.
Procedural::Error ShuffleOutputs(Procedural::Linker& linker, ProceduralMaterial& material);
