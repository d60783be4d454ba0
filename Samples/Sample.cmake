# The sample game's player, which has its scripts, and the tool that writes its data, which also has its levels.
ulmar_add_library(SampleScripts Samples/Components Samples/Scripts)
target_link_libraries(SampleScripts PUBLIC Ulmar::Engine)
add_executable(ulmar Samples/Play.cpp)
target_link_libraries(ulmar SampleScripts)

ulmar_add_library(SampleLevels Samples/Levels Samples/Workshop)
target_link_libraries(SampleLevels PUBLIC SampleScripts Ulmar::Packer)
add_executable(pack_sample Samples/Pack.cpp)
target_link_libraries(pack_sample SampleLevels)
