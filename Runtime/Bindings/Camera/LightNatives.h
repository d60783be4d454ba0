#pragma once

namespace Script {
class NativeBinder;
}

void BindLightNatives(Script::NativeBinder& binder);
