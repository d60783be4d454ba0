find_package(PkgConfig REQUIRED)
pkg_check_modules(SOUND REQUIRED IMPORTED_TARGET sndfile libopenmpt sdl2)
target_link_libraries(${room} PUBLIC PkgConfig::SOUND)
