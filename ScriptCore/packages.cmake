find_package(ICU REQUIRED COMPONENTS uc i18n)
find_package(OpenSSL REQUIRED)
target_link_libraries(${room} PUBLIC ICU::i18n ICU::uc OpenSSL::Crypto)

# libbacktrace comes with GCC, in a folder that other compilers don't search.
execute_process(COMMAND gcc -print-file-name= OUTPUT_VARIABLE gcc_folder OUTPUT_STRIP_TRAILING_WHITESPACE)
target_compile_options(${room} PRIVATE $<$<NOT:$<CXX_COMPILER_ID:GNU>>:-idirafter${gcc_folder}include>)
target_link_libraries(${room} PUBLIC ${gcc_folder}libbacktrace.a)
