# The player with the sample game, and the tool that writes that game's data. Only the tool makes levels.
ulmar_add_library(Sample Samples/*)
target_link_libraries(Sample PUBLIC Ulmar::Packer)
add_executable(ulmar Samples/Play.cpp)
add_executable(pack_sample Samples/Pack.cpp)
target_link_libraries(ulmar Sample)
target_link_libraries(pack_sample Sample)
