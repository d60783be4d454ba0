set_source_files_properties(Packer/ResourceSources.cpp PROPERTIES
                            COMPILE_DEFINITIONS ULMAR_RESOURCES_FOLDER="${PROJECT_SOURCE_DIR}/Resources")
find_file(ULMAR_DEFAULT_FONT LiberationSans-Regular.ttf PATHS /usr/share/fonts
          PATH_SUFFIXES truetype/liberation truetype/liberation2 liberation liberation-sans REQUIRED)
set_source_files_properties(Packer/DefaultResources/DefaultFont.cpp PROPERTIES
                            COMPILE_DEFINITIONS ULMAR_DEFAULT_FONT="${ULMAR_DEFAULT_FONT}")
