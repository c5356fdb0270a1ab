package com.zundrel.game.ddz;

import java.io.IOException;
import java.io.InputStream;
import java.net.Socket;
import java.util.Arrays;

/**
 * What the app's Java side does for the room connection, over a real socket. It hands over what it reads in pieces of one
 * to seven bytes, so that messages are cut everywhere. A connection that was replaced reports nothing more.
 */
public final class PlatformImpl {
    static {
        System.load(System.getProperty("client.library"));
    }

    private static Connection current;

    private static native void callRoomConnected();

    private static native void callRoomConnectFailed();

    private static native void callRoomDisconnected(boolean asked);

    private static native void callRoomRecv(byte[] bytes);

    static synchronized void connectRoom(String host, int port) {
        current = new Connection(host, port);
        current.start();
    }

    static synchronized void sendRoom(byte[] frame) throws IOException {
        current.socket.getOutputStream().write(frame);
    }

    static synchronized void disconnectRoom() throws IOException {
        current.asked = true;
        current.socket.close();
    }

    private static final class Connection extends Thread {
        final String host;
        final int port;
        volatile Socket socket;
        volatile boolean asked;

        Connection(String host, int port) {
            this.host = host;
            this.port = port;
            setDaemon(true);
        }

        @Override
        public void run() {
            try {
                socket = new Socket(host, port);
            } catch (IOException refused) {
                report(PlatformImpl::callRoomConnectFailed);
                return;
            }
            report(PlatformImpl::callRoomConnected);
            try {
                read(socket.getInputStream());
            } catch (IOException closed) {
                // The same as the end of the stream.
            }
            report(() -> callRoomDisconnected(asked));
        }

        private void read(InputStream input) throws IOException {
            byte[] buffer = new byte[7];
            int size = 0;
            for (int length; (length = input.read(buffer, 0, 1 + size % buffer.length)) >= 0; ++size) {
                byte[] chunk = Arrays.copyOf(buffer, length);
                report(() -> callRoomRecv(chunk));
            }
        }

        private void report(Runnable call) {
            synchronized (PlatformImpl.class) {
                if (current == this) {
                    call.run();
                }
            }
        }
    }
}
