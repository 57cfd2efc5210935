/*
 * Drives one buffer of eight bytes through a wrapped write, a refused write, growth and draining,
 * checking contents, positions and messages.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { RingBuffer } from './ringBuffer';

afterEach(() => vi.restoreAllMocks());

it('keeps bytes in order across the end of its array', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const buffer = new RingBuffer(8);
  buffer.write(new Uint8Array(6));
  buffer.skip(5);
  // Six zeros in and five skipped leave one zero at index 5. These five go to indexes 6, 7, 0, 1
  // and 2, so the next write starts at 3.
  buffer.write(Uint8Array.of(1, 2, 3, 4, 5));
  expect(buffer.getInfo()).toBe('RingBuffer [容量: 8, 数据: 6, 可用: 2, 读位置: 5, 写位置: 3]');
  expect(buffer.write(new Uint8Array(3))).toBe(0);
  expect(warn).toHaveBeenCalledWith('[RingBuffer] 环形缓冲区空间不足: 需要 3 字节, 可用 2 字节');
  expect([buffer.peekByte(4), buffer.peekByte(6)]).toEqual([4, null]);

  buffer.expand(9);
  expect(log).toHaveBeenCalledWith('[RingBuffer] 环形缓冲区扩容: 8 -> 16');
  expect(() => buffer.skip(7)).toThrow('跳过长度超出数据范围: 7 > 6');
  expect(buffer.consume(7)).toBeNull();
  expect(buffer.consume(6)).toEqual(Uint8Array.of(0, 1, 2, 3, 4, 5));
  expect([buffer.length, buffer.available]).toEqual([0, 16]);
});
