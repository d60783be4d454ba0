find_package(PkgConfig REQUIRED)
pkg_check_modules(BULLET REQUIRED IMPORTED_TARGET bullet)
target_link_libraries(${room} PUBLIC PkgConfig::BULLET)
