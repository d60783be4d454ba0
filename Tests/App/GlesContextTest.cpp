#include "Platform/Gles/Context.h"
#include "Platform/Gles/Layer.h"
#include <GLES3/gl3.h>
#include <array>
#include <gtest/gtest.h>

using Gles::Context;

TEST(GlesContext, DrawsOffScreenAndSharesWhatItDrewInto) {
    for (int api : {2, 3}) {
        auto first = Context::Create(api);
        ASSERT_TRUE(first) << "no OpenGL ES " << api;
        auto second = Context::Create(api, first.get());
        ASSERT_TRUE(second);
        ASSERT_TRUE(Context::SetCurrent(first.get()));

        Gles::Layer layer;
        layer.width = 8;
        layer.height = 4;
        GLuint renderbuffer, framebuffer;
        glGenRenderbuffers(1, &renderbuffer);
        EXPECT_FALSE(first->TakeStorage(layer)) << "no renderbuffer is bound";
        glBindRenderbuffer(GL_RENDERBUFFER, renderbuffer);
        ASSERT_TRUE(first->TakeStorage(layer));
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, renderbuffer);
        ASSERT_EQ(glCheckFramebufferStatus(GL_FRAMEBUFFER), GLenum(GL_FRAMEBUFFER_COMPLETE));
        glClearColor(0, 1, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        first->Present(layer);
        EXPECT_EQ(layer.presented, 1);

        ASSERT_TRUE(Context::SetCurrent(second.get()));
        EXPECT_EQ(Context::GetCurrent(), second.get());
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, layer.renderbuffer);
        std::array<uint8_t, 4> pixel{};
        glReadPixels(7, 3, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel.data());
        EXPECT_EQ(pixel, (std::array<uint8_t, 4>{0, 255, 0, 255}));
        EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
        second.reset();
        EXPECT_EQ(Context::GetCurrent(), nullptr);
    }
    EXPECT_FALSE(Context::Create(4));
}
