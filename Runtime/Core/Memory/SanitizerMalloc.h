#pragma once

/// Whether malloc is a sanitizer's: it spreads blocks over the addresses by size, and ends the process at an absurd
/// size.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
inline constexpr bool kSanitizerMalloc = true;
#else
inline constexpr bool kSanitizerMalloc = false;
#endif
