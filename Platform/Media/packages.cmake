find_package(PkgConfig REQUIRED)
pkg_check_modules(MEDIA REQUIRED IMPORTED_TARGET libavformat libavcodec libavutil libswscale libswresample sdl2)
target_link_libraries(${room} PUBLIC PkgConfig::MEDIA)
