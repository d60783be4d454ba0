# While the engine's side of the shell's interface isn't there, programs that don't run the shell link without it.
if(NOT EXISTS ${CMAKE_SOURCE_DIR}/Runtime/Player/EngineInterface.cpp)
  target_link_options(${room} INTERFACE -Wl,--unresolved-symbols=ignore-all)
endif()
