pkg_check_modules(GLES REQUIRED IMPORTED_TARGET egl glesv2)
target_link_libraries(${room} PUBLIC PkgConfig::GLES)
