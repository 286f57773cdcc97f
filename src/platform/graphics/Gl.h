#pragma once

#include <GLES3/gl3.h>

namespace ravelo {

// The functions of OpenGL ES 3 that the renderer uses. Desktop OpenGL 3.3 has the same ones under the same
// names, but every system links them in its own way: so they are asked for by name.
struct Gl {
  // Needs a current context. False if the driver lacks one of them.
  bool load();

  // clang-format off
  decltype(&glActiveTexture) activeTexture;
  decltype(&glAttachShader) attachShader;
  decltype(&glBindBuffer) bindBuffer;
  decltype(&glBindFramebuffer) bindFramebuffer;
  decltype(&glBindRenderbuffer) bindRenderbuffer;
  decltype(&glBindTexture) bindTexture;
  decltype(&glBindVertexArray) bindVertexArray;
  decltype(&glBlendFunc) blendFunc;
  decltype(&glBufferData) bufferData;
  decltype(&glClear) clear;
  decltype(&glClearColor) clearColor;
  decltype(&glCompileShader) compileShader;
  decltype(&glCreateProgram) createProgram;
  decltype(&glCreateShader) createShader;
  decltype(&glDeleteBuffers) deleteBuffers;
  decltype(&glDeleteFramebuffers) deleteFramebuffers;
  decltype(&glDeleteProgram) deleteProgram;
  decltype(&glDeleteRenderbuffers) deleteRenderbuffers;
  decltype(&glDeleteShader) deleteShader;
  decltype(&glDeleteTextures) deleteTextures;
  decltype(&glDeleteVertexArrays) deleteVertexArrays;
  decltype(&glDisable) disable;
  decltype(&glDrawElements) drawElements;
  decltype(&glEnable) enable;
  decltype(&glEnableVertexAttribArray) enableVertexAttribArray;
  decltype(&glFramebufferRenderbuffer) framebufferRenderbuffer;
  decltype(&glFramebufferTexture2D) framebufferTexture2D;
  decltype(&glGenBuffers) genBuffers;
  decltype(&glGenFramebuffers) genFramebuffers;
  decltype(&glGenRenderbuffers) genRenderbuffers;
  decltype(&glGenTextures) genTextures;
  decltype(&glGenVertexArrays) genVertexArrays;
  decltype(&glGetProgramInfoLog) getProgramInfoLog;
  decltype(&glGetProgramiv) getProgramiv;
  decltype(&glGetShaderInfoLog) getShaderInfoLog;
  decltype(&glGetShaderiv) getShaderiv;
  decltype(&glGetString) getString;
  decltype(&glGetUniformLocation) getUniformLocation;
  decltype(&glLinkProgram) linkProgram;
  decltype(&glPixelStorei) pixelStorei;
  decltype(&glReadPixels) readPixels;
  decltype(&glRenderbufferStorage) renderbufferStorage;
  decltype(&glScissor) scissor;
  decltype(&glShaderSource) shaderSource;
  decltype(&glTexImage2D) texImage2D;
  decltype(&glTexParameteri) texParameteri;
  decltype(&glTexSubImage2D) texSubImage2D;
  decltype(&glUniform1iv) uniform1iv;
  decltype(&glUniform4f) uniform4f;
  decltype(&glUseProgram) useProgram;
  decltype(&glVertexAttribIPointer) vertexAttribIPointer;
  decltype(&glVertexAttribPointer) vertexAttribPointer;
  decltype(&glViewport) viewport;
  // clang-format on
};

}  // namespace ravelo
