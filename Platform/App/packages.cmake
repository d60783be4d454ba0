find_package(PkgConfig REQUIRED)
pkg_check_modules(APP REQUIRED IMPORTED_TARGET cairo libplist-2.0 sdl2 x11)
target_link_libraries(${room} PUBLIC PkgConfig::APP)
