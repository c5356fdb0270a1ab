// The native methods of the app's Java class of this name: how the socket to the room server goes on. Java calls them
// on threads of its own.

#include "java/JavaVm.h"
#include "room/NetworkManager.h"

extern "C" {

JNIEXPORT void JNICALL Java_com_zundrel_game_ddz_PlatformImpl_callRoomConnected(JNIEnv*, jclass) {
    NetworkManager::sharedNetworkManager()->onRoomConnected();
}

JNIEXPORT void JNICALL Java_com_zundrel_game_ddz_PlatformImpl_callRoomConnectFailed(JNIEnv*, jclass) {
    NetworkManager::sharedNetworkManager()->onRoomConnectFailed();
}

JNIEXPORT void JNICALL Java_com_zundrel_game_ddz_PlatformImpl_callRoomDisconnected(JNIEnv*, jclass, jboolean flag) {
    NetworkManager::sharedNetworkManager()->onRoomDisconnected(flag);
}

JNIEXPORT void JNICALL Java_com_zundrel_game_ddz_PlatformImpl_callRoomRecv(JNIEnv* environment, jclass,
                                                                           jbyteArray bytes) {
    const jni::Bytes chunk = jni::toBytes(environment, bytes);
    NetworkManager::sharedNetworkManager()->recvRoom(chunk.data(), chunk.size());
}

} // extern "C"
