find_package(ICU REQUIRED COMPONENTS uc i18n)
target_link_libraries(${room} PUBLIC ICU::i18n ICU::uc backtrace) # libbacktrace comes with the compiler
