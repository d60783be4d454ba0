find_package(Freetype REQUIRED)
target_link_libraries(${room} PUBLIC Freetype::Freetype)
