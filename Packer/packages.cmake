set_source_files_properties(Packer/ResourceSources.cpp PROPERTIES
                            COMPILE_DEFINITIONS ULMAR_RESOURCES_FOLDER="${PROJECT_SOURCE_DIR}/Resources")
