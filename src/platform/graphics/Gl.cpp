/*
 * Fills a table with the driver's functions, which SDL looks up by name in the current context.
 * The loading is one chain of lookups, each of which sets a pointer and tells whether it was
 * found. The renderer reaches the driver through this table alone, so loading has to succeed
 * before anything is drawn or created.
 */
#include "platform/graphics/Gl.h"

#include <SDL.h>

namespace ravelo {
namespace {

template <class Function>
bool find(Function& function, const char* name) {
  function = reinterpret_cast<Function>(SDL_GL_GetProcAddress(name));
  return function != nullptr;
}

}  // namespace

bool Gl::load() {
  // The chain stops at the first name that is not found and leaves the later pointers as they
  // were, so a table that failed to load must not be used. A function added to the struct needs a
  // lookup here too, or its pointer is never set.
  return find(activeTexture, "glActiveTexture") && find(attachShader, "glAttachShader") &&
         find(bindBuffer, "glBindBuffer") && find(bindFramebuffer, "glBindFramebuffer") &&
         find(bindRenderbuffer, "glBindRenderbuffer") && find(bindTexture, "glBindTexture") &&
         find(bindVertexArray, "glBindVertexArray") && find(blendFunc, "glBlendFunc") &&
         find(bufferData, "glBufferData") && find(clear, "glClear") && find(clearColor, "glClearColor") &&
         find(compileShader, "glCompileShader") && find(createProgram, "glCreateProgram") &&
         find(createShader, "glCreateShader") && find(deleteBuffers, "glDeleteBuffers") &&
         find(deleteFramebuffers, "glDeleteFramebuffers") && find(deleteProgram, "glDeleteProgram") &&
         find(deleteRenderbuffers, "glDeleteRenderbuffers") && find(deleteShader, "glDeleteShader") &&
         find(deleteTextures, "glDeleteTextures") && find(deleteVertexArrays, "glDeleteVertexArrays") &&
         find(disable, "glDisable") && find(drawElements, "glDrawElements") && find(enable, "glEnable") &&
         find(enableVertexAttribArray, "glEnableVertexAttribArray") &&
         find(framebufferRenderbuffer, "glFramebufferRenderbuffer") &&
         find(framebufferTexture2D, "glFramebufferTexture2D") && find(genBuffers, "glGenBuffers") &&
         find(genFramebuffers, "glGenFramebuffers") && find(genRenderbuffers, "glGenRenderbuffers") &&
         find(genTextures, "glGenTextures") && find(genVertexArrays, "glGenVertexArrays") &&
         find(getProgramInfoLog, "glGetProgramInfoLog") && find(getProgramiv, "glGetProgramiv") &&
         find(getShaderInfoLog, "glGetShaderInfoLog") && find(getShaderiv, "glGetShaderiv") &&
         find(getString, "glGetString") && find(getUniformLocation, "glGetUniformLocation") &&
         find(linkProgram, "glLinkProgram") && find(pixelStorei, "glPixelStorei") &&
         find(readPixels, "glReadPixels") && find(renderbufferStorage, "glRenderbufferStorage") &&
         find(scissor, "glScissor") && find(shaderSource, "glShaderSource") &&
         find(texImage2D, "glTexImage2D") && find(texParameteri, "glTexParameteri") &&
         find(texSubImage2D, "glTexSubImage2D") && find(uniform1iv, "glUniform1iv") &&
         find(uniform4f, "glUniform4f") && find(useProgram, "glUseProgram") &&
         find(vertexAttribIPointer, "glVertexAttribIPointer") &&
         find(vertexAttribPointer, "glVertexAttribPointer") && find(viewport, "glViewport");
}

}  // namespace ravelo
