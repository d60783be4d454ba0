#include "Runtime/Camera/GraphicsSettings.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void GraphicsSettings::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_AlwaysIncludedShaders, "m_AlwaysIncludedShaders");
}
IMPLEMENT_TRANSFER(GraphicsSettings)
