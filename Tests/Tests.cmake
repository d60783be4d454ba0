find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
enable_testing()

file(GLOB_RECURSE support CONFIGURE_DEPENDS Tests/Support/*.cpp)
list(FILTER support EXCLUDE REGEX /main.cpp$)
add_library(TestSupport STATIC ${support})
ulmar_add_precompiled(TestHeaders <gmock/gmock.h>)
if(TARGET TestHeaders)
  target_link_libraries(TestHeaders PRIVATE GTest::gmock) # for its definitions, in which all users must agree
endif()
add_library(TestMain OBJECT Tests/Support/main.cpp)
target_link_libraries(TestMain PUBLIC TestSupport)
target_link_libraries(TestSupport PUBLIC Ulmar::Packer GTest::gmock X11 Xtst)

# The folders that the thread sanitizer runs.
set(threaded Animation Audio Cloth Core Load Memory MeshRenderers Navigation Network Particles Persistent Physics Procedural Terrain ThreadedDevice Threads Web WebContainer)
add_custom_target(tests)
add_custom_target(threaded_tests)

# One program a folder of Tests and of Benchmarks.
file(GLOB areas LIST_DIRECTORIES true CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/Tests Tests/*)
foreach(area ${areas})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS Tests/${area}/*.cpp)
  if(sources AND NOT area MATCHES "^(Support|Fuzz)$")
    add_executable(test_${area} ${sources})
    target_link_libraries(test_${area} TestMain)
    ulmar_use_precompiled(TestHeaders test_${area})
    add_test(NAME ${area} COMMAND test_${area} --gtest_brief=1 WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
    set_tests_properties(${area} PROPERTIES TIMEOUT 600)
    add_dependencies(tests test_${area})
    if(area IN_LIST threaded)
      set_tests_properties(${area} PROPERTIES LABELS threads)
      add_dependencies(threaded_tests test_${area})
    endif()
  endif()
endforeach()
target_link_options(test_Shell PRIVATE -Wl,-z,muldefs) # its FakeEngine takes the engine's place
foreach(area Animation Audio Cloth IMGUI Kinetra Lighting Metal Navigation Particles Shaders Terrain ToolkitText ToolkitCore UI ToolkitControls) # they use Tests/Support/CountAllocations.h
  target_link_options(test_${area} PRIVATE -Wl,--wrap=_Znwm,--wrap=_Z15AllocateLabeledmm8MemLabeliPKci)
endforeach()
file(GLOB folders LIST_DIRECTORIES true RELATIVE ${PROJECT_SOURCE_DIR}/ScriptApi ScriptApi/*)
foreach(folder ${folders}) # all natives, also those of classes that no one uses yet
  if(TARGET Ulmar_ScriptApi_${folder})
    target_sources(test_Bindings PRIVATE $<TARGET_OBJECTS:Ulmar_ScriptApi_${folder}>)
  endif()
endforeach()
# Under the sanitizers GCC sees uninitialised memory inside std::regex.
set_source_files_properties(Tests/Bindings/StoredCallsTest.cpp Tests/ScriptServices/ScriptTraceTest.cpp
                            PROPERTIES COMPILE_OPTIONS $<$<CXX_COMPILER_ID:GNU>:-Wno-maybe-uninitialized>)
target_link_libraries(test_Navigation SampleLevels)
foreach(area Sample Soak Tour Windowed)
  target_link_libraries(test_${area} SampleLevels)
  set_tests_properties(${area} PROPERTIES TIMEOUT 1500 COST 100) # the longest, so they start first
endforeach()
target_sources(test_Tour PRIVATE Tests/Soak/Soak.cpp Tests/Soak/SampleInShell.cpp)
# Of these two, the thread sanitizer runs only what renders on a second thread.
foreach(area Sample Tour)
  set(filter *StartsThroughTheSmallestRing:*LooksTheSameOnTwoThreads)
  add_test(NAME ${area}Threaded COMMAND test_${area} --gtest_brief=1 --gtest_filter=${filter} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
  set_tests_properties(${area}Threaded PROPERTIES LABELS threads TIMEOUT 1500 COST 100)
  set_tests_properties(${area} PROPERTIES ENVIRONMENT GTEST_FILTER=-${filter})
  add_dependencies(threaded_tests test_${area})
endforeach()
target_link_options(test_Soak PRIVATE -Wl,--wrap=malloc,--wrap=posix_memalign,--wrap=realloc,--wrap=free) # Census.cpp counts them

file(GLOB areas LIST_DIRECTORIES true CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/Benchmarks Benchmarks/*)
foreach(area ${areas})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS Benchmarks/${area}/*.cpp)
  if(sources)
    add_executable(bench_${area} Benchmarks/main.cpp ${sources})
    target_link_libraries(bench_${area} TestSupport benchmark::benchmark)
  endif()
endforeach()

# One program a fuzz target. Without libFuzzer they are only compiled.
file(GLOB targets CONFIGURE_DEPENDS Tests/Fuzz/*Fuzz.cpp)
if(CMAKE_CXX_FLAGS MATCHES fuzzer)
  foreach(source ${targets})
    string(REGEX REPLACE ".*/(.*)Fuzz.cpp" "fuzz_\\1" program ${source})
    add_executable(${program} ${source} Tests/Fuzz/Harness/Start.cpp)
    target_link_libraries(${program} TestSupport)
    target_link_options(${program} PRIVATE -fsanitize=fuzzer)
  endforeach()
else()
  add_library(FuzzTargets OBJECT ${targets} Tests/Fuzz/Harness/Start.cpp)
  target_link_libraries(FuzzTargets TestSupport)
endif()
