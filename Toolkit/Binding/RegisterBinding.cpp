#include "Toolkit/Binding/RegisterBinding.h"
#include "Toolkit/Binding/PropertyBinding.h"

void UlmarEngine::Brix::RegisterToolkitBinding() { RegisterTypes<PropertyBinding>(); }
