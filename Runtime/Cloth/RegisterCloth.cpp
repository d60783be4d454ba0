#include "Runtime/Cloth/RegisterCloth.h"
#include "Runtime/Cloth/ClothRenderer.h"
#include "Runtime/Cloth/InteractiveCloth.h"
#include "Runtime/Cloth/SkinnedCloth.h"
#include "Runtime/Cloth/SkinnedClothScenes.h"

void RegisterCloth() {
    using namespace Ulmar;
    AddClassRegistrationCallbacks(Cloth::kClassID, ClassRegistry::AddAbstractClass<Cloth>, Cloth::InitializeClass,
                                  nullptr, Cloth::CleanupClass);
    AddClassRegistrationCallbacks(SkinnedCloth::kClassID, ClassRegistry::AddClass<SkinnedCloth>,
                                  InitializeSkinnedClothScenes, nullptr, CleanupSkinnedClothScenes);
    ClassRegistry::AddClass<InteractiveCloth>();
    ClassRegistry::AddClass<ClothRenderer>();
}
