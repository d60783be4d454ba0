#pragma once
#include "Samples/Workshop/Workshop.h"

/// A screen of the widget toolkit over the harbour: a thousand lots to scroll through and to drag into a basket, and
/// an order form with the other controls, in two languages.
void MakeMarket(const Ref<Transform>& scene);
