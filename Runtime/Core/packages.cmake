find_package(ZLIB REQUIRED)
find_package(OpenSSL REQUIRED COMPONENTS Crypto)
target_link_libraries(${room} PUBLIC ZLIB::ZLIB OpenSSL::Crypto)
