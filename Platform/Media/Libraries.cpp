#include "Platform/Media/Libraries.h"
#include <dlfcn.h>
#include <stdexcept>

namespace Media {
#define MEDIA_DEFINE(name) decltype(&::name) name = nullptr;
MEDIA_FUNCTIONS_OF_AVUTIL(MEDIA_DEFINE)
MEDIA_FUNCTIONS_OF_AVCODEC(MEDIA_DEFINE)
MEDIA_FUNCTIONS_OF_AVFORMAT(MEDIA_DEFINE)
MEDIA_FUNCTIONS_OF_SWRESAMPLE(MEDIA_DEFINE)
MEDIA_FUNCTIONS_OF_SWSCALE(MEDIA_DEFINE)

template <class Function> static void Find(void* library, const char* name, Function& function) {
    function = reinterpret_cast<Function>(dlsym(library, name));
    if (!function) throw std::runtime_error(dlerror());
}

/// Loads the version whose headers this was compiled with. It is never unloaded.
static void* Load(const std::string& name, int version) {
    void* library = dlopen((name + ".so." + std::to_string(version)).c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!library) throw std::runtime_error(dlerror());
    return library;
}

const std::string& LoadLibraries() {
    static const std::string s_Error = []() -> std::string {
        try {
            void* library = nullptr;
#define MEDIA_FIND(name) Find(library, #name, name);
            library = Load("libavutil", LIBAVUTIL_VERSION_MAJOR);
            MEDIA_FUNCTIONS_OF_AVUTIL(MEDIA_FIND)
            library = Load("libavcodec", LIBAVCODEC_VERSION_MAJOR);
            MEDIA_FUNCTIONS_OF_AVCODEC(MEDIA_FIND)
            library = Load("libavformat", LIBAVFORMAT_VERSION_MAJOR);
            MEDIA_FUNCTIONS_OF_AVFORMAT(MEDIA_FIND)
            library = Load("libswresample", LIBSWRESAMPLE_VERSION_MAJOR);
            MEDIA_FUNCTIONS_OF_SWRESAMPLE(MEDIA_FIND)
            library = Load("libswscale", LIBSWSCALE_VERSION_MAJOR);
            MEDIA_FUNCTIONS_OF_SWSCALE(MEDIA_FIND)
        } catch (const std::runtime_error& error) { return error.what(); }
        return "";
    }();
    return s_Error;
}
} // namespace Media
