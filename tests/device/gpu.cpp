#include "device/hand/hand_device.h"

#include <GLES3/gl3.h>
#include <gtest/gtest.h>

// Fills the framebuffer and reads the pixel in its last corner.
static unsigned fill(const HandDevice& device, float red)
{
    glBindFramebuffer(GL_FRAMEBUFFER, device.framebuffer());
    EXPECT_EQ(glCheckFramebufferStatus(GL_FRAMEBUFFER), GL_FRAMEBUFFER_COMPLETE);
    glClearColor(red, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    unsigned char pixel[4] = {};
    glReadPixels(device.width() - 1, device.height() - 1, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
    EXPECT_EQ(glGetError(), GL_NO_ERROR);
    return pixel[0];
}

TEST(Gpu, DrawsInTheDevicesSizeAndSurvivesALoss)
{
    HandDevice device(HandDevice::Options{ .hasGpu = true });
    int losses = 0;
    device.onContextLost = [&] { ++losses; };
    EXPECT_EQ(fill(device, 1), 255);
    device.resize(2340, 1080);
    EXPECT_EQ(fill(device, 0.2F), 51);

    unsigned texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    device.loseContext();
    EXPECT_EQ(losses, 1);
    EXPECT_FALSE(glIsTexture(texture));
    EXPECT_EQ(fill(device, 0.4F), 102);
}

TEST(Gpu, IsThereForTheNextDeviceToo)
{
    for (const int width : { 100, 300 }) {
        HandDevice device(HandDevice::Options{ .width = width, .hasGpu = true });
        EXPECT_EQ(fill(device, 1), 255);
    }
}
