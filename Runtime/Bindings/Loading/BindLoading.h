#pragma once

namespace Script {
class NativeBinder;
}

/// Resources and asset bundles, for scripts.
void BindLoading();

void BindResourceNatives(Script::NativeBinder& binder);
