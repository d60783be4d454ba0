#pragma once

/// Whether the current context has an extension, by its whole name. The driver is asked once, when the functions are
/// loaded.
bool IsGLExtensionSupported(const char* name);
