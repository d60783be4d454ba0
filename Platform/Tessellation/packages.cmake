# The static library, of which only the tessellator gets linked. The shared one would load the desktop's OpenGL, whose
# functions have the same names as those of OpenGL ES.
find_library(GLU_ARCHIVE libGLU.a REQUIRED)
target_link_libraries(${room} PUBLIC ${GLU_ARCHIVE})
