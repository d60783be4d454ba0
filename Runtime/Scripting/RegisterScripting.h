#pragma once

/// The bridge between the object model and scripts: script components and assets, calls by name, coroutines, and the
/// binder that Runtime/Bindings fills. Needs RegisterTextAssets. A game makes its own classes known with RegisterTypes.
void RegisterScripting();
