find_package(PkgConfig REQUIRED)
pkg_check_modules(PLIST REQUIRED IMPORTED_TARGET libplist-2.0)
target_link_libraries(${room} PUBLIC PkgConfig::PLIST)
