find_package(PkgConfig REQUIRED)
# Only the headers are used here: Libraries.cpp loads the libraries when a game plays its first movie.
pkg_check_modules(MEDIA REQUIRED IMPORTED_TARGET libavformat libavcodec libavutil libswscale libswresample)
target_include_directories(${room} PRIVATE ${MEDIA_INCLUDE_DIRS})
pkg_check_modules(SPEAKER REQUIRED IMPORTED_TARGET sdl2)
target_link_libraries(${room} PUBLIC PkgConfig::SPEAKER ${CMAKE_DL_LIBS})
