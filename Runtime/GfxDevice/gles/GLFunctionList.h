/*
 * Lists the GL functions once, so that the table's fields and the code that loads them can't drift
 * apart. Each user defines a macro, passes it as F and gets one expansion per function:
 * F(BindBuffer, BINDBUFFER) becomes the field PFNGLBINDBUFFERPROC BindBuffer in GLFunctions, and
 * in LoadCommon a load of "glBindBuffer". The second argument is needed because the preprocessor
 * can't change case. A wrong NAME fails to compile, but a wrong name in the core lists compiles
 * and only shows when the driver is asked for it. The three lists differ in when, and by whom,
 * their pointers are filled.
 */
#pragma once

// The functions of OpenGL ES as X-macros: F(name, NAME), where the function's pointer type is PFNGL<NAME>PROC.

// clang-format off
#define GL_ES2_FUNCTIONS(F)                                                                                            \
    F(ActiveTexture, ACTIVETEXTURE) F(AttachShader, ATTACHSHADER) F(BindAttribLocation, BINDATTRIBLOCATION)            \
    F(BindBuffer, BINDBUFFER) F(BindFramebuffer, BINDFRAMEBUFFER) F(BindRenderbuffer, BINDRENDERBUFFER)                \
    F(BindTexture, BINDTEXTURE) F(BlendColor, BLENDCOLOR) F(BlendEquation, BLENDEQUATION)                              \
    F(BlendEquationSeparate, BLENDEQUATIONSEPARATE) F(BlendFunc, BLENDFUNC) F(BlendFuncSeparate, BLENDFUNCSEPARATE)    \
    F(BufferData, BUFFERDATA) F(BufferSubData, BUFFERSUBDATA) F(CheckFramebufferStatus, CHECKFRAMEBUFFERSTATUS)        \
    F(Clear, CLEAR) F(ClearColor, CLEARCOLOR) F(ClearDepthf, CLEARDEPTHF) F(ClearStencil, CLEARSTENCIL)                \
    F(ColorMask, COLORMASK) F(CompileShader, COMPILESHADER) F(CompressedTexImage2D, COMPRESSEDTEXIMAGE2D)              \
    F(CompressedTexSubImage2D, COMPRESSEDTEXSUBIMAGE2D) F(CopyTexImage2D, COPYTEXIMAGE2D)                              \
    F(CopyTexSubImage2D, COPYTEXSUBIMAGE2D) F(CreateProgram, CREATEPROGRAM) F(CreateShader, CREATESHADER)              \
    F(CullFace, CULLFACE) F(DeleteBuffers, DELETEBUFFERS) F(DeleteFramebuffers, DELETEFRAMEBUFFERS)                    \
    F(DeleteProgram, DELETEPROGRAM) F(DeleteRenderbuffers, DELETERENDERBUFFERS) F(DeleteShader, DELETESHADER)          \
    F(DeleteTextures, DELETETEXTURES) F(DepthFunc, DEPTHFUNC) F(DepthMask, DEPTHMASK) F(DepthRangef, DEPTHRANGEF)      \
    F(DetachShader, DETACHSHADER) F(Disable, DISABLE) F(DisableVertexAttribArray, DISABLEVERTEXATTRIBARRAY)            \
    F(DrawArrays, DRAWARRAYS) F(DrawElements, DRAWELEMENTS) F(Enable, ENABLE)                                          \
    F(EnableVertexAttribArray, ENABLEVERTEXATTRIBARRAY) F(Finish, FINISH) F(Flush, FLUSH)                              \
    F(FramebufferRenderbuffer, FRAMEBUFFERRENDERBUFFER) F(FramebufferTexture2D, FRAMEBUFFERTEXTURE2D)                  \
    F(FrontFace, FRONTFACE) F(GenBuffers, GENBUFFERS) F(GenerateMipmap, GENERATEMIPMAP)                                \
    F(GenFramebuffers, GENFRAMEBUFFERS) F(GenRenderbuffers, GENRENDERBUFFERS) F(GenTextures, GENTEXTURES)              \
    F(GetActiveAttrib, GETACTIVEATTRIB) F(GetActiveUniform, GETACTIVEUNIFORM)                                          \
    F(GetAttachedShaders, GETATTACHEDSHADERS) F(GetAttribLocation, GETATTRIBLOCATION) F(GetBooleanv, GETBOOLEANV)      \
    F(GetBufferParameteriv, GETBUFFERPARAMETERIV) F(GetError, GETERROR) F(GetFloatv, GETFLOATV)                        \
    F(GetFramebufferAttachmentParameteriv, GETFRAMEBUFFERATTACHMENTPARAMETERIV) F(GetIntegerv, GETINTEGERV)            \
    F(GetProgramiv, GETPROGRAMIV) F(GetProgramInfoLog, GETPROGRAMINFOLOG)                                              \
    F(GetRenderbufferParameteriv, GETRENDERBUFFERPARAMETERIV) F(GetShaderiv, GETSHADERIV)                              \
    F(GetShaderInfoLog, GETSHADERINFOLOG) F(GetShaderPrecisionFormat, GETSHADERPRECISIONFORMAT)                        \
    F(GetShaderSource, GETSHADERSOURCE) F(GetString, GETSTRING) F(GetTexParameterfv, GETTEXPARAMETERFV)                \
    F(GetTexParameteriv, GETTEXPARAMETERIV) F(GetUniformfv, GETUNIFORMFV) F(GetUniformiv, GETUNIFORMIV)                \
    F(GetUniformLocation, GETUNIFORMLOCATION) F(GetVertexAttribfv, GETVERTEXATTRIBFV)                                  \
    F(GetVertexAttribiv, GETVERTEXATTRIBIV) F(GetVertexAttribPointerv, GETVERTEXATTRIBPOINTERV) F(Hint, HINT)          \
    F(IsBuffer, ISBUFFER) F(IsEnabled, ISENABLED) F(IsFramebuffer, ISFRAMEBUFFER) F(IsProgram, ISPROGRAM)              \
    F(IsRenderbuffer, ISRENDERBUFFER) F(IsShader, ISSHADER) F(IsTexture, ISTEXTURE) F(LineWidth, LINEWIDTH)            \
    F(LinkProgram, LINKPROGRAM) F(PixelStorei, PIXELSTOREI) F(PolygonOffset, POLYGONOFFSET) F(ReadPixels, READPIXELS)  \
    F(ReleaseShaderCompiler, RELEASESHADERCOMPILER) F(RenderbufferStorage, RENDERBUFFERSTORAGE)                        \
    F(SampleCoverage, SAMPLECOVERAGE) F(Scissor, SCISSOR) F(ShaderBinary, SHADERBINARY) F(ShaderSource, SHADERSOURCE)  \
    F(StencilFunc, STENCILFUNC) F(StencilFuncSeparate, STENCILFUNCSEPARATE) F(StencilMask, STENCILMASK)                \
    F(StencilMaskSeparate, STENCILMASKSEPARATE) F(StencilOp, STENCILOP) F(StencilOpSeparate, STENCILOPSEPARATE)        \
    F(TexImage2D, TEXIMAGE2D) F(TexParameterf, TEXPARAMETERF) F(TexParameterfv, TEXPARAMETERFV)                        \
    F(TexParameteri, TEXPARAMETERI) F(TexParameteriv, TEXPARAMETERIV) F(TexSubImage2D, TEXSUBIMAGE2D)                  \
    F(Uniform1f, UNIFORM1F) F(Uniform1fv, UNIFORM1FV) F(Uniform1i, UNIFORM1I) F(Uniform1iv, UNIFORM1IV)                \
    F(Uniform2f, UNIFORM2F) F(Uniform2fv, UNIFORM2FV) F(Uniform2i, UNIFORM2I) F(Uniform2iv, UNIFORM2IV)                \
    F(Uniform3f, UNIFORM3F) F(Uniform3fv, UNIFORM3FV) F(Uniform3i, UNIFORM3I) F(Uniform3iv, UNIFORM3IV)                \
    F(Uniform4f, UNIFORM4F) F(Uniform4fv, UNIFORM4FV) F(Uniform4i, UNIFORM4I) F(Uniform4iv, UNIFORM4IV)                \
    F(UniformMatrix2fv, UNIFORMMATRIX2FV) F(UniformMatrix3fv, UNIFORMMATRIX3FV) F(UniformMatrix4fv, UNIFORMMATRIX4FV)  \
    F(UseProgram, USEPROGRAM) F(ValidateProgram, VALIDATEPROGRAM) F(VertexAttrib1f, VERTEXATTRIB1F)                    \
    F(VertexAttrib1fv, VERTEXATTRIB1FV) F(VertexAttrib2f, VERTEXATTRIB2F) F(VertexAttrib2fv, VERTEXATTRIB2FV)          \
    F(VertexAttrib3f, VERTEXATTRIB3F) F(VertexAttrib3fv, VERTEXATTRIB3FV) F(VertexAttrib4f, VERTEXATTRIB4F)            \
    F(VertexAttrib4fv, VERTEXATTRIB4FV) F(VertexAttribPointer, VERTEXATTRIBPOINTER) F(Viewport, VIEWPORT)

// Loaded by LoadCommon under these core names only for OpenGL ES 3. On OpenGL ES 2 the fields
// exist all the same but start as null, and LoadGLES20EntryPoints fills a few of them from
// extensions, such as GenQueries from "glGenQueriesEXT" or MapBufferRange from
// "glMapBufferRangeEXT". Callers thus use one field on both versions, but have to check it for
// null where OpenGL ES 2 is possible. A function that is added here needs such a line there as
// well if an extension offers it. Every line but the last has to end in a backslash, or the list
// is cut short.
#define GL_ES3_FUNCTIONS(F)                                                                                            \
    F(ReadBuffer, READBUFFER) F(DrawRangeElements, DRAWRANGEELEMENTS) F(TexImage3D, TEXIMAGE3D)                        \
    F(TexSubImage3D, TEXSUBIMAGE3D) F(CopyTexSubImage3D, COPYTEXSUBIMAGE3D)                                            \
    F(CompressedTexImage3D, COMPRESSEDTEXIMAGE3D) F(CompressedTexSubImage3D, COMPRESSEDTEXSUBIMAGE3D)                  \
    F(GenQueries, GENQUERIES) F(DeleteQueries, DELETEQUERIES) F(IsQuery, ISQUERY) F(BeginQuery, BEGINQUERY)            \
    F(EndQuery, ENDQUERY) F(GetQueryiv, GETQUERYIV) F(GetQueryObjectuiv, GETQUERYOBJECTUIV)                            \
    F(UnmapBuffer, UNMAPBUFFER) F(GetBufferPointerv, GETBUFFERPOINTERV) F(DrawBuffers, DRAWBUFFERS)                    \
    F(UniformMatrix2x3fv, UNIFORMMATRIX2X3FV) F(UniformMatrix3x2fv, UNIFORMMATRIX3X2FV)                                \
    F(UniformMatrix2x4fv, UNIFORMMATRIX2X4FV) F(UniformMatrix4x2fv, UNIFORMMATRIX4X2FV)                                \
    F(UniformMatrix3x4fv, UNIFORMMATRIX3X4FV) F(UniformMatrix4x3fv, UNIFORMMATRIX4X3FV)                                \
    F(BlitFramebuffer, BLITFRAMEBUFFER) F(RenderbufferStorageMultisample, RENDERBUFFERSTORAGEMULTISAMPLE)              \
    F(FramebufferTextureLayer, FRAMEBUFFERTEXTURELAYER) F(MapBufferRange, MAPBUFFERRANGE)                              \
    F(FlushMappedBufferRange, FLUSHMAPPEDBUFFERRANGE) F(BindVertexArray, BINDVERTEXARRAY)                              \
    F(DeleteVertexArrays, DELETEVERTEXARRAYS) F(GenVertexArrays, GENVERTEXARRAYS) F(IsVertexArray, ISVERTEXARRAY)      \
    F(GetIntegeri_v, GETINTEGERI_V) F(BeginTransformFeedback, BEGINTRANSFORMFEEDBACK)                                  \
    F(EndTransformFeedback, ENDTRANSFORMFEEDBACK) F(BindBufferRange, BINDBUFFERRANGE)                                  \
    F(BindBufferBase, BINDBUFFERBASE) F(TransformFeedbackVaryings, TRANSFORMFEEDBACKVARYINGS)                          \
    F(GetTransformFeedbackVarying, GETTRANSFORMFEEDBACKVARYING) F(VertexAttribIPointer, VERTEXATTRIBIPOINTER)          \
    F(GetVertexAttribIiv, GETVERTEXATTRIBIIV) F(GetVertexAttribIuiv, GETVERTEXATTRIBIUIV)                              \
    F(VertexAttribI4i, VERTEXATTRIBI4I) F(VertexAttribI4ui, VERTEXATTRIBI4UI) F(VertexAttribI4iv, VERTEXATTRIBI4IV)    \
    F(VertexAttribI4uiv, VERTEXATTRIBI4UIV) F(GetUniformuiv, GETUNIFORMUIV)                                            \
    F(GetFragDataLocation, GETFRAGDATALOCATION) F(Uniform1ui, UNIFORM1UI) F(Uniform2ui, UNIFORM2UI)                    \
    F(Uniform3ui, UNIFORM3UI) F(Uniform4ui, UNIFORM4UI) F(Uniform1uiv, UNIFORM1UIV) F(Uniform2uiv, UNIFORM2UIV)        \
    F(Uniform3uiv, UNIFORM3UIV) F(Uniform4uiv, UNIFORM4UIV) F(ClearBufferiv, CLEARBUFFERIV)                            \
    F(ClearBufferuiv, CLEARBUFFERUIV) F(ClearBufferfv, CLEARBUFFERFV) F(ClearBufferfi, CLEARBUFFERFI)                  \
    F(GetStringi, GETSTRINGI) F(CopyBufferSubData, COPYBUFFERSUBDATA) F(GetUniformIndices, GETUNIFORMINDICES)          \
    F(GetActiveUniformsiv, GETACTIVEUNIFORMSIV) F(GetUniformBlockIndex, GETUNIFORMBLOCKINDEX)                          \
    F(GetActiveUniformBlockiv, GETACTIVEUNIFORMBLOCKIV) F(GetActiveUniformBlockName, GETACTIVEUNIFORMBLOCKNAME)        \
    F(UniformBlockBinding, UNIFORMBLOCKBINDING) F(DrawArraysInstanced, DRAWARRAYSINSTANCED)                            \
    F(DrawElementsInstanced, DRAWELEMENTSINSTANCED) F(FenceSync, FENCESYNC) F(IsSync, ISSYNC)                          \
    F(DeleteSync, DELETESYNC) F(ClientWaitSync, CLIENTWAITSYNC) F(WaitSync, WAITSYNC) F(GetInteger64v, GETINTEGER64V)  \
    F(GetSynciv, GETSYNCIV) F(GetInteger64i_v, GETINTEGER64I_V) F(GetBufferParameteri64v, GETBUFFERPARAMETERI64V)      \
    F(GenSamplers, GENSAMPLERS) F(DeleteSamplers, DELETESAMPLERS) F(IsSampler, ISSAMPLER) F(BindSampler, BINDSAMPLER)  \
    F(SamplerParameteri, SAMPLERPARAMETERI) F(SamplerParameteriv, SAMPLERPARAMETERIV)                                  \
    F(SamplerParameterf, SAMPLERPARAMETERF) F(SamplerParameterfv, SAMPLERPARAMETERFV)                                  \
    F(GetSamplerParameteriv, GETSAMPLERPARAMETERIV) F(GetSamplerParameterfv, GETSAMPLERPARAMETERFV)                    \
    F(VertexAttribDivisor, VERTEXATTRIBDIVISOR) F(BindTransformFeedback, BINDTRANSFORMFEEDBACK)                        \
    F(DeleteTransformFeedbacks, DELETETRANSFORMFEEDBACKS) F(GenTransformFeedbacks, GENTRANSFORMFEEDBACKS)              \
    F(IsTransformFeedback, ISTRANSFORMFEEDBACK) F(PauseTransformFeedback, PAUSETRANSFORMFEEDBACK)                      \
    F(ResumeTransformFeedback, RESUMETRANSFORMFEEDBACK) F(GetProgramBinary, GETPROGRAMBINARY)                          \
    F(ProgramBinary, PROGRAMBINARY) F(ProgramParameteri, PROGRAMPARAMETERI)                                            \
    F(InvalidateFramebuffer, INVALIDATEFRAMEBUFFER) F(InvalidateSubFramebuffer, INVALIDATESUBFRAMEBUFFER)              \
    F(TexStorage2D, TEXSTORAGE2D) F(TexStorage3D, TEXSTORAGE3D) F(GetInternalformativ, GETINTERNALFORMATIV)

// These become fields but are not loaded through the macro: each needs its own LoadFirst line that
// names its extension, and stays null without one. The suffix belongs to the field's type and not
// always to the function inside, so QueryCounterEXT may hold "glQueryCounterNV". The group
// markers, the debug messages, AlphaFuncQCOM and the two timer functions are looked up on both
// versions. The others, from DiscardFramebufferEXT on, are looked up only by LoadGLES20EntryPoints
// and so are null on OpenGL ES 3, even if the driver has the extension.
#define GL_EXTENSION_FUNCTIONS(F)                                                                                      \
    F(PushGroupMarkerEXT, PUSHGROUPMARKEREXT) F(PopGroupMarkerEXT, POPGROUPMARKEREXT)                                  \
    F(DebugMessageControlKHR, DEBUGMESSAGECONTROLKHR) F(DebugMessageCallbackKHR, DEBUGMESSAGECALLBACKKHR)              \
    F(AlphaFuncQCOM, ALPHAFUNCQCOM) F(QueryCounterEXT, QUERYCOUNTEREXT)                                                \
    F(GetQueryObjectui64vEXT, GETQUERYOBJECTUI64VEXT) F(DiscardFramebufferEXT, DISCARDFRAMEBUFFEREXT)                  \
    F(MapBufferOES, MAPBUFFEROES) F(DrawBuffersNV, DRAWBUFFERSNV)                                                      \
    F(FramebufferTexture2DMultisampleEXT, FRAMEBUFFERTEXTURE2DMULTISAMPLEEXT)                                          \
    F(ResolveMultisampleFramebufferAPPLE, RESOLVEMULTISAMPLEFRAMEBUFFERAPPLE)
// clang-format on
