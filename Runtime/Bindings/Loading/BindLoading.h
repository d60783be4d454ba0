#pragma once

/// Gives scripts resources and asset bundles.
void BindLoading();
