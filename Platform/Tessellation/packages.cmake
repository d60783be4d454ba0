# From the archive, of which only the tessellator gets linked. The shared library would bring the desktop's OpenGL into
# the process, whose functions have the names of those of OpenGL ES.
find_library(GLU_ARCHIVE libGLU.a REQUIRED)
target_link_libraries(${room} PUBLIC ${GLU_ARCHIVE})
