#include "Runtime/ProceduralMaterials/SubstanceArchive.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void SubstanceArchive::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    if (transfer.IsReading()) m_Package = std::make_shared<SubstancePackage>(); // the old one may be in use
    transfer.Transfer(m_Package->m_Assembly, "m_PackageData");
}
IMPLEMENT_TRANSFER(SubstanceArchive)

void SubstanceArchive::SetData(std::span<const uint8_t> assembly) {
    m_Package = std::make_shared<SubstancePackage>();
    m_Package->m_Assembly.assign(assembly.begin(), assembly.end());
}

bool SubstancePackage::SaveLinkedData(const std::string& prototype, std::span<const uint8_t> bytes) {
    if (HasLinkedData(prototype)) {
        ReportWarning("Trying to save linked substance data to a package that already has it");
        return false;
    }
    try {
        m_Linked[prototype].assign(bytes.begin(), bytes.end());
    } catch (const std::bad_alloc&) {
        m_Linked.erase(prototype);
        ReportWarning("Could not allocate memory for a Substance package linked data");
        return false;
    }
    return true;
}

std::span<const uint8_t> SubstancePackage::GetLinkedData(const std::string& prototype) const {
    auto found = m_Linked.find(prototype);
    return found == m_Linked.end() ? std::span<const uint8_t>() : found->second;
}
