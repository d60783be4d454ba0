find_package(PkgConfig REQUIRED)
find_package(OpenSSL REQUIRED)
pkg_check_modules(ENET REQUIRED IMPORTED_TARGET libenet)
target_link_libraries(${room} PUBLIC PkgConfig::ENET OpenSSL::Crypto)
