#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts resources and asset bundles.
void BindLoading();

void BindResourceNatives(Script::NativeBinder& binder);
